/*
 * Adds an internet radio stream to the library from an address and an optional name. On success
 * the sheet closes and a toast offers to play the new track. On failure it stays open with both
 * fields as typed and the error at the address field, ready for another try.
 */
import { type SubmitEvent, useId, useState } from 'react';
import { Button, errorText, Sheet, TextField, toast } from '@/components';
import { addStream } from '@/core/music';
import { libraryDialogStore, libraryDialogs, playTracks } from '@/stores';
import './dialogs.css';

export function AddStreamSheet({ open }: { open: boolean }) {
  const [address, setAddress] = useState('');
  const [name, setName] = useState('');
  const [error, setError] = useState('');
  const [adding, setAdding] = useState(false);
  // Ties the footer's submit button to the form, which sits apart from it in the sheet's body.
  const form = useId();

  async function add(event: SubmitEvent) {
    // Without this the browser would submit the form itself and reload the page.
    event.preventDefault();
    // Enter in a field comes here too.
    if (adding) return;
    // Clears the message of the last try, so it doesn't stand beside the new one while that runs.
    setError('');
    setAdding(true);
    // Taken before the wait, so that comparing by identity afterwards tells whether this very
    // dialog is still the open one. The toast comes up either way.
    const { dialog } = libraryDialogStore.getState();
    try {
      const track = await addStream(address, name);
      // The listener may have gone on to another dialog.
      if (libraryDialogStore.getState().dialog === dialog) libraryDialogs.close();
      toast({
        title: `Added ${track.title}`,
        description: 'Internet radio is in your library.',
        action: { label: 'Play', onClick: () => void playTracks([track]) },
      });
    } catch (failure) {
      // The error goes to the field instead of a toast, beside the address that can be corrected.
      setError(errorText(failure));
    } finally {
      // Runs after success and failure alike; otherwise a failed try would leave the button
      // loading and the guard above would refuse the next one.
      setAdding(false);
    }
  }

  return (
    <Sheet
      open={open}
      onClose={libraryDialogs.close}
      title="Add internet radio"
      description="Paste a stream address (.mp3, .aac, .m3u, .pls). It plays as an endless track."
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
            icon="radio"
            loading={adding}
            disabled={!address.trim()}
          >
            Add station
          </Button>
        </>
      }
    >
      <form id={form} className="qn-dialog-form" onSubmit={add}>
        <TextField
          label="Stream address"
          placeholder="https://radio.example/live.mp3"
          inputMode="url"
          autoComplete="off"
          autoCapitalize="none"
          spellCheck={false}
          error={error}
          value={address}
          onChange={setAddress}
          data-autofocus
        />
        <TextField
          label="Name"
          placeholder="Optional, e.g. Jazz FM"
          maxLength={80}
          value={name}
          onChange={setName}
        />
      </form>
    </Sheet>
  );
}
