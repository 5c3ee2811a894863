/** A station of the directory. */
export interface RadioStation {
  uuid: string;
  name: string;
  /** Where its stream plays from. */
  url: string;
  homepage?: string;
  favicon?: string;
  tags: string[];
  country?: string;
  countryCode?: string;
  state?: string;
  language?: string;
  codec?: string;
  /** kbit/s, 0 when not given. */
  bitrate: number;
  hls: boolean;
  votes: number;
  clicks: number;
  /** False when the directory's last check of the stream failed. */
  ok: boolean;
}

export const radioGenres = [
  ...['pop', 'rock', 'jazz', 'classical', 'news', 'talk', 'dance', 'electronic', 'hiphop'],
  ...['chillout', 'ambient', 'lounge', 'oldies', '80s', '90s', 'country', 'blues', 'soul'],
  ...['funk', 'reggae', 'latin', 'metal', 'indie', 'folk', 'house', 'techno', 'sports', 'kids'],
] as const;

/**
 * Longer tags are dropped, not cut.
 */
const longestTag = 32;

/**
 * ' Dusk  FM ' becomes 'Dusk FM'. A value that isn't text gives '', so callers need to test only
 * for empty.
 */
export const cleanedText = (value: unknown): string =>
  typeof value === 'string' ? value.replace(/\s+/g, ' ').trim() : '';

const optional = (value: unknown): string | undefined => cleanedText(value) || undefined;

/**
 * Keeps absolute http and https addresses only: '/relative' and 'javascript:alert(1)' both give
 * undefined.
 */
const webAddress = (value: unknown): string | undefined => {
  const text = cleanedText(value);
  return /^https?:\/\//i.test(text) ? text : undefined;
};

/**
 * '128' gives 128; text that is no number, null and negative values give 0.
 */
export const countOf = (value: unknown): number => Math.max(0, Number(value) || 0);

type Row = Record<string, unknown>;

export const rowsOf = (answer: unknown): Row[] =>
  Array.isArray(answer) ? answer.filter((row) => typeof row === 'object' && row !== null) : [];

/**
 * A row needs a stream address, an id and a name. For a repeated id the first row wins, and the
 * map keeps the order of the answer, which callers rely on for ranked lists.
 */
export function parseRadioStations(answer: unknown): RadioStation[] {
  const stations = new Map<string, RadioStation>();
  for (const row of rowsOf(answer)) {
    const url = webAddress(row.url_resolved) ?? webAddress(row.url);
    const uuid = cleanedText(row.stationuuid);
    const name = cleanedText(row.name);
    if (!url || !uuid || !name || stations.has(uuid)) continue;
    // 'Rock, rock,POP,,' becomes 'rock', 'rock', 'pop' here, and the set below removes the repeat.
    const tags = cleanedText(row.tags)
      .split(',')
      .map((tag) => tag.trim().toLowerCase())
      .filter((tag) => tag && tag.length <= longestTag);
    stations.set(uuid, {
      uuid,
      name,
      url,
      homepage: webAddress(row.homepage),
      favicon: webAddress(row.favicon),
      tags: [...new Set(tags)],
      country: optional(row.country),
      countryCode: optional(row.countrycode)?.toUpperCase(),
      state: optional(row.state),
      language: optional(row.language),
      codec: optional(row.codec)?.toUpperCase(),
      bitrate: countOf(row.bitrate),
      hls: Number(row.hls) === 1,
      votes: countOf(row.votes),
      clicks: countOf(row.clickcount),
      ok: row.lastcheckok === undefined || Number(row.lastcheckok) === 1,
    });
  }
  return [...stations.values()];
}

/**
 * Made at the first use and kept, so the language of that moment stays.
 */
let regionNames: Intl.DisplayNames | undefined;

export function regionName(code: string | undefined, fallback?: string): string | undefined {
  if (!code || !/^[A-Z]{2}$/.test(code)) return fallback;
  try {
    const languages = [globalThis.navigator?.language ?? 'en', 'en'];
    regionNames ??= new Intl.DisplayNames(languages, { type: 'region' });
    const name = regionNames.of(code);
    // `of` gives the code itself back when it knows no name, and then the directory's own country
    // name is better.
    return name && name !== code ? name : fallback;
  } catch {
    return fallback;
  }
}

/** Where it is, and how it sounds. */
export function radioSubtitle(station: RadioStation): string {
  const { country, countryCode, state, codec, bitrate } = station;
  const region = regionName(countryCode, country);
  // A state that only repeats the country is left out. Berlin in Germany with MP3 at 128 reads
  // 'Berlin, Germany · MP3 128 kbps'; empty parts take their separators with them.
  const place = state && state !== region && state !== country ? [state, region] : [region];
  const sound = [codec !== 'UNKNOWN' && codec, bitrate > 0 && `${bitrate} kbps`];
  return [place.filter(Boolean).join(', '), sound.filter(Boolean).join(' ')]
    .filter(Boolean)
    .join(' · ');
}

/**
 * Without a `location`, as outside a browser, this is false and plain streams are allowed.
 */
const isSecurePage = () => globalThis.location?.protocol === 'https:';

/** Browsers block plain streams on secure pages. */
export const canPlayStreamHere = ({ url }: Pick<RadioStation, 'url'>): boolean =>
  !(isSecurePage() && /^http:/i.test(url));

const iconTimeoutMs = 6000;
const smallestIcon = 16;

/** The station's picture, when it is one. */
export function checkFavicon({ favicon }: RadioStation): Promise<string | undefined> {
  // Without `Image` there is no way to look at the picture, so the station goes without one.
  if (!favicon || typeof Image === 'undefined' || !canPlayStreamHere({ url: favicon })) {
    return Promise.resolve(undefined);
  }
  // Never rejects: loading, failing and the time limit all resolve it, and only the first of them
  // counts.
  return new Promise((resolve) => {
    const image = new Image();
    // The third argument is what `resolve` receives, so a slow picture counts as none.
    const timer = setTimeout(resolve, iconTimeoutMs, undefined);
    const finish = (found: boolean) => {
      clearTimeout(timer);
      resolve(found ? favicon : undefined);
    };
    image.referrerPolicy = 'no-referrer';
    image.onload = () => finish(image.naturalWidth >= smallestIcon);
    image.onerror = () => finish(false);
    // Set last, because it starts the loading, which needs the referrer policy and the handlers in
    // place.
    image.src = favicon;
  });
}
