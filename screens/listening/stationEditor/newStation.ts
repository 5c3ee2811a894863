/*
 * Offers the colors for stations and builds a new station with starting values, which it returns
 * without saving.
 */
import { defaultSegments, type Host, type Station } from '@/core/db';
import { newId } from '@/core/text';

/**
 * Order matters: a new station gets one of the first four at random.
 */
export const stationColors = [
  { value: '#ff5a36', label: 'Signal orange' },
  { value: '#ffb020', label: 'Amber' },
  { value: '#e2725b', label: 'Terracotta' },
  { value: '#c2410c', label: 'Rust' },
  { value: '#e11d48', label: 'Rose' },
  { value: '#0f766e', label: 'Teal' },
  { value: '#2563eb', label: 'Blue' },
  { value: '#16a34a', label: 'Green' },
  { value: '#52525b', label: 'Graphite' },
] as const;

/** Stands in wherever a station has no frequency. */
export const defaultFrequency = '88.1';

/**
 * A whole number from 0 to count - 1.
 */
const below = (count: number) => Math.floor(Math.random() * count);

/**
 * The frequency runs from 88.0 to 106.9: a draw of 45 gives "92.5". Without hosts, hostIds is
 * simply empty.
 */
export function newStation(hosts: readonly Host[]): Station {
  const now = Date.now();
  return {
    id: newId(),
    createdAt: now,
    updatedAt: now,
    name: '',
    description: '',
    frequency: (88 + below(190) / 10).toFixed(1),
    color: stationColors[below(4)]?.value ?? stationColors[0].value,
    sources: [{ kind: 'library' }],
    hostIds: hosts.slice(0, 2).map(({ id }) => id),
    talkEvery: 2,
    talkLength: 'normal',
    segments: defaultSegments(),
    talkOverIntro: true,
    duckLevel: 0.18,
    newsFeeds: [],
    shuffle: true,
  };
}
