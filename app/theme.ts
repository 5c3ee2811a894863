import { useEffect } from 'react';
import { useMediaQuery } from '@/components';
import { settingsStore } from '@/stores';

export type Look = 'dark' | 'light';

/** What the browser paints around the page. */
const themeColors: Record<Look, string> = { dark: '#0a0a0b', light: '#f3f3f4' };

const keptTheme = 'tembrel.theme';

/** Whether this browser has had Tembrel open before. Known at once, unlike all that is in the database. */
export function wasHereBefore(): boolean {
  try {
    return localStorage.getItem(keptTheme) !== null;
  } catch {
    return false;
  }
}

/** Keeps the page in the listener's theme. */
export function useTheme(): Look {
  const theme = settingsStore(({ settings }) => settings.theme);
  const ready = settingsStore((state) => state.ready);
  const light = useMediaQuery('(prefers-color-scheme: light)');
  const look = theme === 'light' || (theme === 'system' && light) ? 'light' : 'dark';

  useEffect(() => {
    // Until the settings are read, the copy that the page started with is right and they are not.
    if (!ready) return;
    document.documentElement.dataset.theme = look;
    document.querySelector('meta[name="theme-color"]')?.setAttribute('content', themeColors[look]);
    try {
      localStorage.setItem(keptTheme, theme);
    } catch {
      // The next start paints dark until the settings are read.
    }
  }, [ready, look, theme]);
  return look;
}
