export const audioExtensions = [
  'mp3',
  'm4a',
  'm4b',
  'aac',
  'mp4',
  'ogg',
  'oga',
  'opus',
  'flac',
  'wav',
  'wave',
  'webm',
  'weba',
  'aif',
  'aiff',
  'caf',
] as const;

export const playlistExtensions = ['m3u', 'm3u8', 'pls'] as const;

const knownFileWithQuery = new RegExp(
  `(\\.(?:${[...audioExtensions, ...playlistExtensions].join('|')}))[?#].*$`,
  'is',
);

/**
 * The last segment of a path or an address. "?" and "#" are ordinary letters of a file's name, so
 * a query is cut only in an address, or behind a known extension.
 */
export function fileName(path: string): string {
  const isAddress = /^[a-z][a-z\d+.-]+:\//i.test(path);
  const plain = isAddress ? path.replace(/[?#].*$/s, '') : path.replace(knownFileWithQuery, '$1');
  return plain.slice(Math.max(plain.lastIndexOf('/'), plain.lastIndexOf('\\')) + 1);
}

export function fileStem(name: string): string {
  const dot = name.lastIndexOf('.');
  return dot > 0 ? name.slice(0, dot) : name;
}

export function fileExtension(name: string): string {
  const dot = name.lastIndexOf('.');
  return dot > 0 ? name.slice(dot + 1).toLowerCase() : '';
}

/** "1-02. ", "03 ", "07)" … but not a year: track numbers have at most three digits. */
const trackNumber = /^\s*(?:\d{1,2}[-.])?\d{1,3}(?:\s*[-.)]\s*|\s+)(?=\S)/;

export function titleFromFileName(path: string): string {
  const stem = fileStem(fileName(path)).replaceAll('_', ' ');
  return stem.replace(trackNumber, '').trim() || stem.trim();
}
