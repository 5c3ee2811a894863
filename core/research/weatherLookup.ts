/*
 * Looks up the weather of one day for one place and shapes it for a brain. lookUpWeather settles
 * the place, fetches the daily forecast and uses the number from dayOffset as the index into each
 * daily list.
 */
import type { LookupContext, ToolArgs } from '@/core/brains';
import { readForecast, searchPlaces, weatherWords } from '@/core/headsup';
import { dayKey, dayMs, weekdayNames } from '@/core/text';

/**
 * Both the days requested and the limit in dayOffset, so an accepted day lies within the forecast
 * asked for.
 */
const forecastDays = 7;
/**
 * Must run from Sunday in lower case, to match getDay and the lowered text.
 */
const weekdays: readonly string[] = weekdayNames;

/** Which day of the forecast is meant, counted from today. */
export function dayOffset(day: unknown, today = Date.now()): number | undefined {
  const text = typeof day === 'string' ? day.trim().toLowerCase() : '';
  if (['', 'today', 'now'].includes(text)) return 0;
  if (text === 'tomorrow') return 1;
  const weekday = weekdays.indexOf(text);
  // On a Friday (5), "monday" (1) gives (1 - 5 + 7) % 7 = 3; today's own weekday gives 0.
  if (weekday >= 0) return (weekday - new Date(today).getDay() + 7) % 7;
  const noon = new Date(today).setHours(12, 0, 0, 0);
  const isDate = /^\d{4}-\d{2}-\d{2}$/.test(text);
  // Dates are compared noon to noon and rounded, so a 23-hour day at a clock change still counts
  // as one. Unreadable text gives NaN, which fails both comparisons below and returns undefined.
  const days = Math.round((new Date(isDate ? `${text}T12:00` : text).getTime() - noon) / dayMs);
  return days >= 0 && days < forecastDays ? days : undefined;
}

interface Forecast {
  daily: Record<string, (number | undefined)[]> & { time: string[] };
}

/** The forecast of one day, for the listener's town or another place. */
export async function lookUpWeather(args: ToolArgs, ctx: LookupContext, signal?: AbortSignal) {
  const asked = typeof args.place === 'string' ? args.place.trim().slice(0, 80) : '';
  // The listener's own place also steps in when the search finds nothing for the name given.
  const place = (asked && (await searchPlaces(asked))[0]) || ctx.place;
  if (!place) {
    const error = 'No town is set in About me, and none was given.';
    return { result: { error }, what: 'Weather (no place)' };
  }
  const fields = {
    daily:
      'weather_code,temperature_2m_max,temperature_2m_min,precipitation_probability_max,wind_speed_10m_max',
    forecast_days: String(forecastDays),
  };
  const { daily } = await readForecast<Forecast>(place, ctx.units, fields, signal);
  // A day that is unreadable or out of range falls back to today; `date` in the result shows which
  // day was used.
  const offset = dayOffset(args.day) ?? 0;
  const date = daily.time[offset] ?? dayKey(Date.now() + offset * dayMs);
  const value = (name: string) => daily[name]?.[offset];
  return {
    result: {
      place: place.name,
      date,
      condition: weatherWords(value('weather_code') ?? -1),
      high: value('temperature_2m_max'),
      low: value('temperature_2m_min'),
      rainChancePercent: value('precipitation_probability_max'),
      windMax: value('wind_speed_10m_max'),
      units: ctx.units === 'imperial' ? 'F, mph' : 'C, km/h',
    },
    what: `Weather: ${place.name}, ${['today', 'tomorrow'][offset] ?? date}`,
  };
}
