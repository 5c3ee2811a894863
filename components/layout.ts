import { useSyncExternalStore } from 'react';

/** Follows a media query. */
export function useMediaQuery(query: string): boolean {
  return useSyncExternalStore(
    (changed) => {
      const media = window.matchMedia(query);
      media.addEventListener('change', changed);
      return () => media.removeEventListener('change', changed);
    },
    () => window.matchMedia(query).matches,
    () => false,
  );
}

/** Sidebar and player bar from here on; below it the tab bar and the dock. */
export const useDesktopLayout = (): boolean => useMediaQuery('(min-width: 900px)');
