/*
 * Finds places by name for a search box and finds the device's own place. The search turns its
 * answer into places with a line of detail; locating asks the device for a position, rounds it and
 * then looks up a town for it. A failed search or position rejects with a message, while a failed
 * town lookup costs just the name.
 */
import type { Place } from '@/core/db';
import { platformFetch } from '@/core/server';

/**
 * With || an empty setting also falls back to the public service.
 */
const searchAddress = import.meta.env.VITE_GEOCODING_URL || 'https://geocoding-api.open-meteo.com';
const reverseAddress = import.meta.env.VITE_REVERSE_GEOCODING_URL || 'https://api.bigdatacloud.net';

const timeoutMs = 8_000;
const positionTimeoutMs = 15_000;
const positionMaxAgeMs = 30 * 60_000;

export interface FoundPlace extends Place {
  /** The region and the country. */
  detail: string;
}

interface SearchAnswer {
  results?: {
    name: string;
    latitude: number;
    longitude: number;
    admin1?: string;
    country?: string;
  }[];
}

export async function searchPlaces(query: string, language = 'en'): Promise<FoundPlace[]> {
  const name = query.trim();
  // Fewer than two characters give an empty list without a request.
  if (name.length < 2) return [];
  const search = new URLSearchParams({ name, count: '6', language, format: 'json' });
  // The catch covers the request alone, so a timeout reads like a lost connection, while a bad
  // status gets its own message below.
  const response = await platformFetch(`${searchAddress}/v1/search?${search}`, {
    signal: AbortSignal.timeout(timeoutMs),
  }).catch(() => {
    throw new Error('The place search could not be reached. Check your connection.');
  });
  if (!response.ok) throw new Error(`Place search answered ${response.status}`);
  // An answer without results counts as nothing found.
  const { results = [] }: SearchAnswer = await response.json();
  return results.map((found) => ({
    name: found.name,
    lat: found.latitude,
    lon: found.longitude,
    detail: [found.admin1, found.country].filter(Boolean).join(', '),
  }));
}

function position(): Promise<GeolocationPosition> {
  const service = globalThis.navigator?.geolocation;
  if (!service) return Promise.reject(new Error('Location is not available here'));
  return new Promise((resolve, reject) => {
    // A position up to half an hour old will do, and a coarse one is enough to name a town.
    service.getCurrentPosition(
      resolve,
      ({ code, PERMISSION_DENIED }) => {
        const isRefused = code === PERMISSION_DENIED;
        reject(
          new Error(isRefused ? 'Location access was blocked' : 'Could not find your location'),
        );
      },
      { maximumAge: positionMaxAgeMs, timeout: positionTimeoutMs, enableHighAccuracy: false },
    );
  });
}

async function townName(lat: number, lon: number): Promise<string> {
  const query = new URLSearchParams({
    latitude: String(lat),
    longitude: String(lon),
    localityLanguage: 'en',
  });
  const response = await platformFetch(`${reverseAddress}/data/reverse-geocode-client?${query}`, {
    signal: AbortSignal.timeout(timeoutMs),
  });
  const town: { city?: string; locality?: string; principalSubdivision?: string } =
    await response.json();
  // Empty strings are passed over too, from the city down to the wider region.
  return town.city || town.locality || town.principalSubdivision || '';
}

/**
 * 52.52437 becomes 52.524, about a hundred metres exact; the town lookup gets the rounded values
 * too.
 */
const to3Decimals = (degrees: number) => Math.round(degrees * 1000) / 1000;

/** Where the device is, with its town's name when one is found. */
export async function locateMe(): Promise<Place> {
  const { coords } = await position();
  const lat = to3Decimals(coords.latitude);
  const lon = to3Decimals(coords.longitude);
  return { name: await townName(lat, lon).catch(() => ''), lat, lon };
}
