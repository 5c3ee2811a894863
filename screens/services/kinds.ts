/*
 * Maps each kind to the name, icon and tone shown for it. The type is drawn from the table's keys,
 * and the guard checks only own keys, so a route value such as "toString" or undefined is refused.
 */
import type { IconName } from '@/components';

export const serviceKinds = {
  subsonic: { name: 'Your music server', icon: 'server', tone: 'graphite' },
  radio: { name: 'Internet radio', icon: 'radio', tone: 'signal' },
  youtube: { name: 'YouTube Music', icon: 'square-play', tone: 'red' },
  spotify: { name: 'Spotify', icon: 'audio-waveform', tone: 'green' },
} as const satisfies Record<string, { name: string; icon: IconName; tone: string }>;

export type ServiceKind = keyof typeof serviceKinds;

export const isServiceKind = (kind: string | undefined): kind is ServiceKind =>
  kind !== undefined && Object.hasOwn(serviceKinds, kind);
