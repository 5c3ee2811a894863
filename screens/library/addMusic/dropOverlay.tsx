/*
 * Shows a hint while files are dragged over the window and imports them when they are dropped. One
 * listener takes all four drag events, ignores drags without files, cancels the browser's own
 * handling and passes the event on by its type. A count of entered elements, kept inside the
 * effect, decides whether the hint is shown.
 */
import { useEffect, useState } from 'react';
import { Icon, runAction } from '@/components';
import { droppedFiles } from '@/core/music';
import './dropOverlay.css';

/** Takes files and folders that are dropped anywhere in the window. */
export function DropOverlay() {
  const [shown, setShown] = useState(false);
  useEffect(() => {
    // The pointer enters each element it crosses before it leaves the last one.
    let entered = 0;
    // From element A to its neighbour B the count goes 1, 2, 1 and the hint stays; leaving B makes
    // it 0. The floor at zero keeps a stray dragleave from making later enters count short.
    const follow = (now: number) => {
      entered = Math.max(0, now);
      setShown(entered > 0);
    };
    const handlers: Partial<Record<string, (event: DragEvent) => void>> = {
      dragenter: () => follow(entered + 1),
      dragleave: () => follow(entered - 1),
      dragover({ dataTransfer }) {
        if (dataTransfer) dataTransfer.dropEffect = 'copy';
      },
      drop({ dataTransfer }) {
        follow(0);
        if (!dataTransfer) return;
        // Read before anything is awaited: the browser closes off the DataTransfer once the drop
        // event has been handled.
        const files = droppedFiles(dataTransfer);
        void runAction(async () => {
          const { importFiles } = await import('./importFiles');
          await importFiles(await files);
        });
      },
    };
    const handle = (event: DragEvent) => {
      if (!event.dataTransfer?.types.includes('Files')) return;
      // Uncancelled, a dragover means that the browser refuses the drop, and a dropped file may be
      // opened in place of the app.
      event.preventDefault();
      handlers[event.type]?.(event);
    };
    const names = ['dragenter', 'dragover', 'dragleave', 'drop'] as const;
    for (const name of names) window.addEventListener(name, handle);
    return () => {
      for (const name of names) window.removeEventListener(name, handle);
    };
  }, []);

  return (
    shown && (
      <div className="qn-drop" aria-hidden="true">
        <div className="qn-drop__card">
          <span className="qn-drop__icon">
            <Icon name="music" size={32} />
          </span>
          <b className="qn-drop__title">Drop to add to your library</b>
          <span className="qn-drop__text">Songs, whole folders and M3U or PLS playlists</span>
        </div>
      </div>
    )
  );
}
