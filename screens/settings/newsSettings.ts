import { useMemo } from 'react';
import { localeInfo, type NewsSettings, newsSettings } from '@/core/headsup';
import { profileStore, settingsStore } from '@/stores';

/** The listener's news, with what they left open worked out from where they are. */
export function useNewsSettings(): NewsSettings {
  const news = settingsStore(({ settings }) => settings.connections.news);
  const place = profileStore(({ profile }) => profile.location);
  return useMemo(() => newsSettings(news, { ...localeInfo(), place }), [news, place]);
}
