import { type ComponentType, useEffect, useState } from 'react';
import { runAction } from '@/components';
import { libraryDialogStore, libraryDialogs } from '@/stores';
import { HeldSongsNotice } from '../slots';

/** Shows the library's dialogs over every page of the frame. Their code comes with the first one. */
export function LibraryDialogHost() {
  const asked = libraryDialogStore(({ dialog }) => Boolean(dialog));
  const [Dialogs, setDialogs] = useState<ComponentType>();
  useEffect(() => {
    if (!asked || Dialogs) return;
    void runAction(async () => {
      const { LibraryDialogs } = await import('./libraryDialogs');
      setDialogs(() => LibraryDialogs);
    }).then((loaded) => loaded || libraryDialogs.close());
  }, [asked, Dialogs]);
  useEffect(() => {
    if (!asked) return;
    // Whoever goes back is done with it: it belongs to the page it was asked from.
    window.addEventListener('popstate', libraryDialogs.close);
    return () => window.removeEventListener('popstate', libraryDialogs.close);
  }, [asked]);
  return (
    <>
      {Dialogs && <Dialogs />}
      <HeldSongsNotice />
    </>
  );
}
