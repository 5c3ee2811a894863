import { useEffect } from 'react';
import { toast } from '@/components';
import { countNoun } from '@/core/text';
import { libraryDialogs, musicFoldersStore } from '@/stores';

/** Says when songs are gone from their folders, and leaves it to the listener what becomes of them. */
export function HeldSongsNotice() {
  const count = musicFoldersStore(({ state }) => state?.held?.count);
  useEffect(() => {
    if (!count || libraryDialogs.current() === 'device') return;
    toast({
      title: `${countNoun(count, 'song')} ${count === 1 ? 'was' : 'were'} not found in your music folders`,
      description: 'They stay in your library until you decide.',
      action: { label: 'Review', onClick: libraryDialogs.deviceMusic },
    });
  }, [count]);
  return null;
}
