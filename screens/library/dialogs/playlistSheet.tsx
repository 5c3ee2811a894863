/*
 * One form for two jobs: with edit it updates that playlist's name and description, without it a
 * playlist is made from the given tracks. Both paths run through submit, which closes the dialog
 * after success and keeps it open with the typed text after a failure.
 */
import { type SubmitEvent, useId, useRef, useState } from 'react';
import { Button, navigate, runAction, Sheet, TextArea, TextField, toast } from '@/components';
import { createPlaylist, updatePlaylist } from '@/core/music';
import { type LibraryDialog, libraryDialogs, songsText } from '@/stores';
import './dialogs.css';

interface PlaylistSheetProps {
  open: boolean;
  dialog: Extract<LibraryDialog, { kind: 'playlist' }>;
}

/** Makes a playlist, or changes its name and description. */
export function PlaylistSheet({ open, dialog: { tracks = [], edit } }: PlaylistSheetProps) {
  // Read on mount alone. Another playlist needs a fresh mount to fill the fields, which the
  // changing key in LibraryDialogs provides.
  const [name, setName] = useState(edit?.name ?? '');
  const [description, setDescription] = useState(edit?.description ?? '');
  // Lets the submit button in the footer belong to the form in the sheet's body.
  const form = useId();
  // A double click is two submits, and each would make a playlist.
  const saving = useRef(false);

  // The dialog closes once the playlist exists, so an error before that leaves the form up. The
  // toast needs the new id for its View link.
  const create = async () => {
    const ids = tracks.map(({ id }) => id);
    const playlist = await createPlaylist(name, ids, description);
    libraryDialogs.close();
    toast({
      title: `Created ${playlist.name}`,
      action: { label: 'View', onClick: () => navigate(`/library/playlists/${playlist.id}`) },
    });
  };
  const submit = async (event: SubmitEvent) => {
    event.preventDefault();
    if (saving.current) return;
    // Set before the wait, so the second submit of a double click returns at the check above.
    saving.current = true;
    // Takes the result of runAction: true after success, so a click while the sheet is on its way
    // out can't save again, and false after a failure, so another try is let through.
    saving.current = await runAction(async () => {
      // Returning the promise makes runAction wait for it and handle its failure; without that,
      // saving would count as done too early.
      if (!edit) return create();
      await updatePlaylist(edit.id, { name, description });
      libraryDialogs.close();
    });
  };

  return (
    <Sheet
      open={open}
      onClose={libraryDialogs.close}
      title={edit ? 'Edit playlist' : 'New playlist'}
      description={tracks.length > 0 && `With ${songsText(tracks)}`}
      size="sm"
      footer={
        <>
          <Button variant="ghost" onClick={libraryDialogs.close}>
            Cancel
          </Button>
          <Button
            variant="primary"
            type="submit"
            form={form}
            icon={edit ? 'check' : 'list-plus'}
            disabled={!name.trim()}
          >
            {edit ? 'Save' : 'Create'}
          </Button>
        </>
      }
    >
      <form id={form} className="qn-dialog-form" onSubmit={submit}>
        <TextField
          label="Name"
          placeholder="Sunday morning"
          maxLength={80}
          value={name}
          onChange={setName}
          data-autofocus
        />
        <TextArea
          label="Description"
          placeholder="Optional"
          rows={2}
          maxLength={300}
          autoResize
          value={description}
          onChange={setDescription}
        />
      </form>
    </Sheet>
  );
}
