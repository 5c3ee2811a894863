import type { IconName } from './icon';

/** The icon of each platform a device can report. */
export const platformIcons = {
  desktop: 'monitor',
  android: 'smartphone',
  web: 'globe',
  ios: 'tablet-smartphone',
  other: 'monitor-smartphone',
} as const satisfies Record<string, IconName>;
