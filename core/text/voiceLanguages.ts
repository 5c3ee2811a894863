/**
 * Turns the language tags of a voice into a label of English names, and tells whether a voice
 * speaks a given language.
 */
export interface SpokenLanguages {
  language?: string;
  languages?: readonly string[];
}

let englishNames: Intl.DisplayNames | undefined;

export function languageName(code: string): string {
  if (code === 'cmn') return 'Mandarin Chinese';
  try {
    englishNames ??= new Intl.DisplayNames(['en'], { type: 'language' });
    // A malformed tag makes this throw, and the tag itself is then shown.
    return englishNames.of(code) ?? code;
  } catch {
    return code;
  }
}

const languagesOf = ({ language, languages }: SpokenLanguages) =>
  languages?.length ? languages : language ? [language] : [];

export function voiceLanguageLabel(voice: SpokenLanguages): string {
  const names = languagesOf(voice).map(languageName);
  const prefix = names.length > 2 ? 'Multilingual: ' : names.length === 2 ? 'Bilingual: ' : '';
  return prefix + names.join(', ');
}

function primaryTag(tag: string): string {
  const primary = tag.split('-')[0]?.toLowerCase() ?? '';
  // Mandarin counts as Chinese here, so a voice tagged "cmn-CN" speaks "zh-TW": both come down to
  // "zh".
  return primary === 'cmn' ? 'zh' : primary;
}

export function voiceSpeaks(voice: SpokenLanguages, tag: string): boolean {
  return [voice.language ?? '', ...(voice.languages ?? [])].some(
    (language) => language && primaryTag(language) === primaryTag(tag),
  );
}
