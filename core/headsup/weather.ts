/*
 * Reads the current weather of a place from the forecast service and turns it into a small report
 * in words and whole degrees. currentWeather goes through the cache, which calls fetchWeather to
 * load; that asks by way of readForecast and shapes the answer with weatherReport. The report
 * carries the time it was fetched, and its age decides at the end whether it may still be used.
 * readForecast is generic, so that other callers can ask for other fields.
 */
import type { ListenerProfile, Place } from '@/core/db';
import { signalWithTimeout } from '@/core/flow';
import { platformFetch } from '@/core/server';
import { hourMs } from '@/core/text';
import { cachedFetch } from './cachedFetch';

/** Addresses of outside services are settings, so that a test can name its own. */
const forecastAddress = import.meta.env.VITE_FORECAST_URL || 'https://api.open-meteo.com';

const timeoutMs = 10_000;
const maxAgeMs = 20 * 60_000;
/**
 * Far longer than maxAgeMs, so a report past its 20 minutes can still serve for a while if the
 * cache hands it out.
 */
const usableMs = 6 * hourMs;

export type Units = ListenerProfile['units'];

export interface Weather {
  place: string;
  /** Whole degrees, Celsius or Fahrenheit as the units have it. */
  temperature: number;
  feelsLike: number;
  condition: string;
  high?: number;
  low?: number;
  /** Percent, today's maximum. */
  precipitationChance?: number;
  /**
   * The numbers mean nothing without this: 20 is warm in Celsius and freezing in Fahrenheit.
   */
  units: Units;
  fetchedAt: number;
}

const words = new Map([
  [0, 'clear skies'],
  [1, 'mostly clear'],
  [2, 'partly cloudy'],
  [3, 'overcast'],
  [45, 'foggy'],
  [48, 'foggy with frost'],
  [51, 'light drizzle'],
  [53, 'drizzle'],
  [55, 'heavy drizzle'],
  [56, 'freezing drizzle'],
  [57, 'freezing drizzle'],
  [61, 'light rain'],
  [63, 'rain'],
  [65, 'heavy rain'],
  [66, 'freezing rain'],
  [67, 'freezing rain'],
  [71, 'light snow'],
  [73, 'snow'],
  [75, 'heavy snow'],
  [77, 'snow grains'],
  [80, 'rain showers'],
  [81, 'rain showers'],
  [82, 'heavy rain showers'],
  [85, 'snow showers'],
  [86, 'heavy snow showers'],
  [95, 'thunderstorms'],
  [96, 'thunderstorms with hail'],
  [99, 'thunderstorms with hail'],
]);

/** A WMO weather code in words. */
export const weatherWords = (code: number): string => words.get(code) ?? 'mixed weather';

interface Forecast {
  current?: { temperature_2m: number; apparent_temperature: number; weather_code: number };
  daily?: {
    temperature_2m_max?: (number | null)[];
    temperature_2m_min?: (number | null)[];
    precipitation_probability_max?: (number | null)[];
  };
}

/**
 * Does no fetching and takes the time as an argument. Daily values are optional, but without
 * current values it throws instead of giving a half-empty report.
 */
export function weatherReport(
  place: string,
  units: Units,
  { current, daily }: Forecast,
  fetchedAt: number,
): Weather {
  if (!current) throw new Error('No current weather in the response');
  // The daily lists hold one entry per day, so index 0 is the first day of the forecast.
  const high = daily?.temperature_2m_max?.[0];
  const low = daily?.temperature_2m_min?.[0];
  const chance = daily?.precipitation_probability_max?.[0];
  // The checks against null keep a high of 0 degrees or a chance of 0 percent, which a plain truth
  // test would drop. Null and undefined leave the field out.
  return {
    place,
    temperature: Math.round(current.temperature_2m),
    feelsLike: Math.round(current.apparent_temperature),
    condition: weatherWords(current.weather_code),
    ...(high != null && { high: Math.round(high) }),
    ...(low != null && { low: Math.round(low) }),
    ...(chance != null && { precipitationChance: chance }),
    units,
    fetchedAt,
  };
}

/** Asks the forecast service about a place, for the fields and days named. */
export async function readForecast<Answer>(
  { lat, lon }: Pick<Place, 'lat' | 'lon'>,
  units: Units,
  fields: Record<string, string>,
  signal?: AbortSignal,
): Promise<Answer> {
  // The fields come last, so a caller can override any parameter set before them. Units other than
  // imperial send no unit parameters and get the service's defaults, Celsius among them.
  const query = new URLSearchParams({
    latitude: String(lat),
    longitude: String(lon),
    timezone: 'auto',
    ...(units === 'imperial' && { temperature_unit: 'fahrenheit', wind_speed_unit: 'mph' }),
    ...fields,
  });
  const response = await platformFetch(`${forecastAddress}/v1/forecast?${query}`, {
    signal: signalWithTimeout({ signal, timeoutMs }),
  });
  if (!response.ok) throw new Error(`Weather service answered ${response.status}`);
  // Answer is only a type given by the caller; nothing here checks the shape of the JSON.
  return response.json();
}

async function fetchWeather(place: Place, units: Units): Promise<Weather> {
  const forecast = await readForecast<Forecast>(place, units, {
    current: 'temperature_2m,apparent_temperature,weather_code',
    daily: 'temperature_2m_max,temperature_2m_min,precipitation_probability_max',
    forecast_days: '1',
  });
  return weatherReport(place.name, units, forecast, Date.now());
}

/**
 * Two decimals are about a kilometre, so nearby positions share an entry: 51.0543 and 3.7174 in
 * imperial give "weather:51.05,3.72:imperial". The units belong in the key because the stored
 * degrees are already converted.
 */
export const weatherCacheKey = ({ lat, lon }: Pick<Place, 'lat' | 'lon'>, units: Units): string =>
  `weather:${lat.toFixed(2)},${lon.toFixed(2)}:${units}`;

/** The weather as last read; nothing when that was too long ago to say on air. */
export async function currentWeather(
  place: Place,
  units: Units,
  now = Date.now(),
): Promise<Weather | undefined> {
  const load = () => fetchWeather(place, units);
  const { value } = await cachedFetch(weatherCacheKey(place, units), maxAgeMs, load, now);
  // A report exactly 6 hours old still counts; one of 7 hours gives undefined.
  return value && now - value.fetchedAt <= usableMs ? value : undefined;
}
