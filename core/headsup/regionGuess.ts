/*
 * Guesses which region of the news table suits the listener. The clues are tried in turn: the
 * chosen place, the device's time zone, then the preferred languages in their order. A clue that
 * fits no region passes the question on, and 'world' remains at the end.
 */
import type { Place } from '@/core/db';
import { newsRegion } from './newsRegions';

type Bounds = [south: number, north: number, west: number, east: number];

/**
 * The edges count as inside, so boxes that touch share their border.
 */
const inside = ({ lat, lon }: Place, [south, north, west, east]: Bounds) =>
  lat >= south && lat <= north && lon >= west && lon <= east;

/** Rough boxes, each without the corner that belongs to a neighbour; the first match counts. */
const places: readonly [region: string, bounds: Bounds, except?: Bounds][] = [
  ['au', [-44, -10, 112, 154]],
  ['nz', [-47.5, -34, 166, 179]],
  ['in', [6, 36, 68, 97.5], [23.5, 37, 60, 75.5]],
  ['ie', [51.3, 55.5, -10.7, -6], [54.000001, 90, -8.199999, 180]],
  ['uk', [49.9, 61, -8.2, 1.8], [51.3, 55.5, -10.7, -6.3]],
];

/**
 * Order matters: Dublin at 53.35, -6.26 lies in the 'ie' box and also passes the 'uk' test, and
 * 'ie' wins by standing first.
 */
const regionOfPlace = (place: Place) =>
  places.find(
    ([, bounds, except]) => inside(place, bounds) && !(except && inside(place, except)),
  )?.[0];

/**
 * Joins the names into alternatives of a pattern, so "Indiana/.+" keeps its meaning as a pattern.
 * Without the trim, an empty alternative would match a bare "America/".
 */
const cities = (names: string) => names.trim().split(/\s+/).join('|');

const zones: readonly [region: string, zone: RegExp][] = [
  [
    'us',
    new RegExp(
      `^(?:America/(?:${cities(`
        New_York Chicago Denver Los_Angeles Phoenix Anchorage Adak Boise Detroit Indiana/.+
        Kentucky/.+ North_Dakota/.+ Menominee Metlakatla Nome Sitka Yakutat Juneau Indianapolis
        Louisville`)})|Pacific/Honolulu|US/.+)$`,
    ),
  ],
  [
    'ca',
    new RegExp(
      `^(?:America/(?:${cities(`
        Toronto Vancouver Edmonton Winnipeg Halifax St_Johns Regina Moncton Glace_Bay Goose_Bay
        Whitehorse Dawson Dawson_Creek Yellowknife Iqaluit Rankin_Inlet Resolute Cambridge_Bay
        Inuvik Swift_Current Creston Fort_Nelson Atikokan Blanc-Sablon Nipigon Thunder_Bay
        Rainy_River Pangnirtung Montreal`)})|Canada/.+)$`,
    ),
  ],
  ['uk', /^(?:Europe\/(?:London|Belfast|Guernsey|Jersey|Isle_of_Man)|GB)$/],
  ['ie', /^(?:Europe\/Dublin|Eire)$/],
  ['au', /^Australia\/.+$/],
  ['nz', /^(?:Pacific\/(?:Auckland|Chatham)|NZ)$/],
  ['in', /^Asia\/(?:Kolkata|Calcutta)$/],
];

const regionFromTimeZone = (timeZone: string | undefined): string | undefined =>
  zones.find(([, zone]) => zone.test(timeZone ?? ''))?.[0];

/**
 * Needed where the country code differs from the region's id.
 */
const countries: Record<string, string> = { GB: 'uk' };

function regionOfLocale(locale: string): string | undefined {
  // "en-GB" gives GB and then 'uk'. In "zh-Hant-TW" the script is skipped, since its first two
  // letters are followed by more, and TW has no region in the table.
  const country = /[-_]([a-z]{2})(?![a-z\d])/i.exec(locale)?.[1]?.toUpperCase() ?? '';
  const id = countries[country] ?? country.toLowerCase();
  return id && newsRegion(id)?.id;
}

export interface LocaleInfo {
  place?: Place;
  timeZone?: string;
  locales?: readonly string[];
}

export function localeInfo(): Pick<LocaleInfo, 'timeZone' | 'locales'> {
  const { languages, language } = globalThis.navigator ?? {};
  return {
    timeZone: Intl.DateTimeFormat().resolvedOptions().timeZone,
    locales: languages?.length ? languages : language ? [language] : [],
  };
}

/**
 * A place outside the boxes does not mean 'world' yet; the time zone and the languages still get
 * their turn.
 */
export function guessNewsRegion({ place, timeZone, locales = [] }: LocaleInfo): string {
  return (
    (place && regionOfPlace(place)) ??
    regionFromTimeZone(timeZone) ??
    locales.map(regionOfLocale).find(Boolean) ??
    'world'
  );
}
