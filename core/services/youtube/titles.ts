const words = (...list: string[]) => list.map((phrase) => phrase.replaceAll(' ', '\\s*')).join('|');

/** What uploaders add to a song's name. */
const tags = words(
  'official (?:music )?(?:video|audio|visualizer|lyrics? video)',
  'lyrics?(?: video)?',
  'audio',
  'hd',
  'hq',
  '4k',
  'remastered(?: \\d{4})?',
  'music video',
  'mv',
  'visualizer',
  'video oficial',
  'clip officiel',
);
const tagPattern = new RegExp(`\\s*[([]\\s*(?:${tags})\\s*[)\\]]`, 'gi');
const channelPattern = /\s*(?:VEVO|- Topic|Official)$/i;

/** Artist and song of a video, from its title, or else from its channel. */
export function splitVideoTitle(title = '', channel = ''): { artist: string; title: string } {
  const [first = ''] = title.replace(tagPattern, '').split('|');
  const clean = first.replace(/\s+/g, ' ').trim();
  const [, by = '', name = ''] = /^(.+?)\s[-–—]\s(.+)$/.exec(clean) ?? [];
  const song = name.trim().replace(/^["“](.*)["”]$/, '$1');
  if (by.trim() && song) return { artist: by.trim(), title: song };
  return {
    artist: channel.replace(channelPattern, '').trim() || 'YouTube',
    title: clean || title.trim() || 'Untitled',
  };
}
