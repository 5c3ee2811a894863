/*
 * Shows a compact panel for a running folder import, with buttons to reopen the dialog and to stop
 * the run. It draws from the shared folder state and the current dialog, so it gives way as soon
 * as the device dialog opens.
 */
import { Button } from '@/components';
import { libraryDialogStore, libraryDialogs, loadMusicFolders, musicFoldersStore } from '@/stores';
import { ImportActivityPanel } from '../addMusic/importPanel';

/** The songs on their way in, while the dialog that began it is closed. */
export function DeviceMusicBanner() {
  const state = musicFoldersStore((view) => view.state);
  const open = libraryDialogStore(({ dialog }) => dialog?.kind === 'device');
  // Adding without an activity, or with a total of 0, draws nothing here.
  if (open || state?.phase !== 'adding' || !state.activity?.total) return null;
  const { stopping } = state.activity;
  return (
    <ImportActivityPanel
      compact
      activity={state.activity}
      actions={
        <>
          <Button size="sm" onClick={libraryDialogs.deviceMusic}>
            Open
          </Button>
          <Button
            size="sm"
            icon="stop"
            disabled={stopping}
            onClick={() => void loadMusicFolders().then((folders) => folders.stop())}
          >
            {stopping ? 'Stopping…' : 'Stop'}
          </Button>
        </>
      }
    />
  );
}
