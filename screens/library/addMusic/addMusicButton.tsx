/*
 * Puts the ways of adding to the library into one menu under a primary button. The component keeps
 * only whether the menu is open; the entries are built anew on each render, so what they show
 * follows what the scanner, the pickers and the server library report at that moment. The pickers
 * come in as a prop because they work through input fields that the screen has to render.
 */
import { useRef, useState } from 'react';
import { Button, navigate } from '@/components';
import { hasServerLibrary } from '@/core/music';
import { libraryDialogs } from '@/stores';
import { ActionMenu, type ActionMenuItem } from '../actionMenu/actionMenu';
import { musicScanner } from '../slots';
import { syncServerLibraryNow } from '../syncServer';
import type { FilePickers } from './filePickers';

/** All ways into the library, behind one button. */
export function AddMusicButton({ pickers }: { pickers: FilePickers }) {
  const [open, setOpen] = useState(false);
  // ActionMenu gives this element the focus before it runs an entry, and the popover is placed
  // against it. A press on it doesn't count as outside the popover, so the click toggles the menu
  // shut instead of closing and reopening it.
  const button = useRef<HTMLButtonElement>(null);
  return (
    <>
      <Button
        ref={button}
        variant="primary"
        icon="plus"
        aria-haspopup="menu"
        aria-expanded={open}
        onClick={() => setOpen(!open)}
      >
        Add music
      </Button>
      <ActionMenu
        open={open}
        onClose={() => setOpen(false)}
        anchor={button}
        items={addMusicItems(pickers)}
        label="Add music"
      />
    </>
  );
}

/**
 * Entries that don't apply stay in the array and ActionMenu filters them out by `hidden`. Without
 * a scanner, for example, the second entry gets the folder icon and label but is never drawn.
 */
const addMusicItems = (pickers: FilePickers): ActionMenuItem[] => [
  { icon: 'music', label: 'Add songs', onSelect: pickers.pickFiles },
  {
    icon: musicScanner() === 'android' ? 'smartphone' : 'folder-plus',
    label: musicScanner() === 'android' ? 'Find music on this device' : 'Add a music folder',
    hidden: !musicScanner(),
    onSelect: libraryDialogs.deviceMusic,
  },
  {
    icon: 'folder',
    label: 'Add a folder',
    hidden: !pickers.canPickFolder,
    onSelect: pickers.pickFolder,
  },
  { icon: 'radio', label: 'Add internet radio', onSelect: libraryDialogs.addStream },
  { icon: 'file-music', label: 'Import a playlist file', onSelect: pickers.pickPlaylist },
  {
    icon: 'plug',
    label: 'From a music service',
    onSelect: () => navigate('/settings/music-services'),
  },
  { icon: 'list-plus', label: 'New playlist', onSelect: () => libraryDialogs.newPlaylist() },
  {
    icon: 'server',
    label: 'Sync server library',
    hidden: !hasServerLibrary(),
    onSelect: syncServerLibraryNow,
  },
];
