/*
 * Words the weather of a break as one or two spoken sentences, or as an empty string when
 * weatherToTell yields nothing. The current temperature and sky come first. A chance of rain may
 * follow, or else now and then the day's high and low, but not both.
 */
import { weatherToTell } from '../plan/moment';
import type { BreakPacket } from '../types';
import type { PhrasePicker } from './phrasePicker';
import * as lines from './templates';

/** Forecasts speak in nouns: "it's 14 degrees and heavy snow" is nothing a host would say. */
const spokenSky: Record<string, string> = {
  'clear skies': 'clear',
  'foggy with frost': 'foggy and freezing',
  'light drizzle': 'drizzling a little',
  drizzle: 'drizzling',
  'heavy drizzle': 'drizzling hard',
  'freezing drizzle': 'icy underfoot',
  'light rain': 'raining a little',
  rain: 'raining',
  'heavy rain': 'pouring',
  'freezing rain': 'icy underfoot',
  'light snow': 'snowing a little',
  snow: 'snowing',
  'heavy snow': 'snowing hard',
  'snow grains': 'snowing a little',
  'rain showers': 'raining on and off',
  'heavy rain showers': 'pouring on and off',
  'snow showers': 'snowing on and off',
  'heavy snow showers': 'snowing hard, on and off',
  thunderstorms: 'stormy',
  'thunderstorms with hail': 'stormy with hail',
  'mixed weather': 'a bit of everything',
};

const degrees = (value: number) => (value < 0 ? `minus ${-value}` : `${value}`);

/** The forecast is for the whole day, so it is told once in a while, and no rain while it rains. */
export function tellWeather(
  packet: Pick<BreakPacket, 'weather' | 'now'>,
  picker: PhrasePicker,
): string {
  const weather = weatherToTell(packet);
  if (!weather) return '';
  const { place, temperature, condition, high, low, precipitationChance: rain = 0 } = weather;
  // The word boundary keeps the singular to a lone 1: "1 degrees" and "minus 1 degrees" lose their
  // s, while "21 degrees" stays.
  const told = picker
    .pick(place ? lines.weatherPlaceLines : lines.weatherLines, {
      temp: degrees(temperature),
      cond: spokenSky[condition] ?? condition,
      place,
    })
    .replace(/\b1 degrees/, '1 degree');
  // Tests the condition as delivered, because spoken forms such as "pouring" contain none of these
  // words.
  const isWet = /rain|drizzle|snow|storm/.test(condition);
  // A missing chance counts as 0 and so stays below 40. A percentage the picker has already heard
  // is not repeated; the high and low get their turn instead.
  if (rain >= 40 && !isWet && !picker.heard(`${rain} percent`)) {
    return `${told} ${picker.pick(lines.rainLines, { rain })}`;
  }
  if (high === undefined || low === undefined) return told;
  const day = { high: degrees(high), low: degrees(low) };
  return picker.fresh(lines.highLowLines, day).length && picker.chance(0.5)
    ? `${told} ${picker.pick(lines.highLowLines, day)}`
    : told;
}
