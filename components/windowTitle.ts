import { useEffect } from 'react';

/** Names the window, and the browser's history, after what is shown. */
export function useWindowTitle(title: string | undefined): void {
  useEffect(() => {
    if (title) document.title = `${title} · Tembrel`;
  }, [title]);
}
