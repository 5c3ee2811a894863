import type { SelectOption } from '@/components';
import type { Host } from '@/core/db';

export type HostLevel = 'energy' | 'humor' | 'verbosity';

export interface LevelWords {
  key: HostLevel;
  label: string;
  /** From 1 to 5. */
  words: readonly string[];
}

export const hostLevels: readonly LevelWords[] = [
  {
    key: 'energy',
    label: 'Energy',
    words: ['Very calm', 'Relaxed', 'Steady', 'Upbeat', 'Hyped'],
  },
  {
    key: 'humor',
    label: 'Humor',
    words: ['Earnest', 'Sincere', 'Playful', 'Funny', 'Comedian'],
  },
  {
    key: 'verbosity',
    label: 'Talkativeness',
    words: ['Few words', 'Brief', 'Balanced', 'Chatty', 'Storyteller'],
  },
];

const hostLanguages: readonly SelectOption[] = Object.entries({
  en: 'English',
  'en-GB': 'English (UK)',
  es: 'Spanish',
  fr: 'French',
  de: 'German',
  it: 'Italian',
  'pt-BR': 'Portuguese (Brazil)',
  'pt-PT': 'Portuguese (Portugal)',
  nl: 'Dutch',
  sv: 'Swedish',
  pl: 'Polish',
  tr: 'Turkish',
  ja: 'Japanese',
  ko: 'Korean',
  zh: 'Chinese',
  hi: 'Hindi',
  ar: 'Arabic',
}).map(([value, label]) => ({ value, label }));

/**
 * The languages to choose from. One from elsewhere shows as English through an option of its own:
 * a browser reports no choice of the option it already shows, so English could not be picked.
 */
export function languageOptions({ language }: Pick<Host, 'language'>): readonly SelectOption[] {
  if (hostLanguages.some(({ value }) => value === language)) return hostLanguages;
  return [{ value: language, label: 'English', hidden: true }, ...hostLanguages];
}
