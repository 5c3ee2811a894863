/*
 * Puts the given tracks into playlists and takes them out again. The rows are worked out from the
 * library's playlists, the track ids, the search text and the playlists made here. A tap is shown
 * at once from local state while the library is changed, and the library's own state takes over
 * when the playlist's record has moved on. NewPlaylist makes a playlist that holds the tracks from
 * the start. Each result is also written to a status line for screen readers.
 */
import { type SubmitEvent, useRef, useState } from 'react';
import { Button, Icon, runAction, Sheet, TextField, toast, useDesktopLayout } from '@/components';
import type { PlaylistRecord, Track } from '@/core/db';
import {
  addToPlaylist,
  libraryStore,
  membershipAction,
  type PickerRow,
  playlistFromTracks,
  playlistPickerRows,
  removeFromPlaylist,
  restorePlaylistEntries,
} from '@/core/music';
import { countNoun } from '@/core/text';
import { libraryDialogs } from '@/stores';
import { PlaylistPickRow } from './playlistPickRow';
import './addToPlaylistSheet.css';

interface AddToPlaylistSheetProps {
  open: boolean;
  tracks: readonly Track[];
}

/** What a tap did to a playlist; shown until the library follows. */
interface Tapped {
  /**
   * A tap ends fully in or fully out, so there is no partial state here, unlike in the row's own
   * membership.
   */
  state: 'in' | 'out';
  /** The playlist's when it was tapped. */
  updatedAt: PlaylistRecord['updatedAt'];
  /**
   * While true, further taps on the same playlist are ignored; other playlists can still be
   * tapped.
   */
  busy: boolean;
}

export function AddToPlaylistSheet({ open, tracks }: AddToPlaylistSheetProps) {
  const playlists = libraryStore((state) => state.playlists);
  const wide = useDesktopLayout();
  const [query, setQuery] = useState('');
  // Ids of the playlists made in this sheet, newest first.
  const [madeHere, setMadeHere] = useState<readonly string[]>([]);
  // Keyed by playlist id, so changes to several playlists can run side by side.
  const [tapped, setTapped] = useState<Readonly<Record<string, Tapped>>>({});
  const [news, setNews] = useState('');
  const ids = tracks.map(({ id }) => id);
  // Locked rows are drawn apart, under their own label, and get no toggle.
  const { rows, locked, searchable } = playlistPickerRows(playlists, ids, query, madeHere);
  const [song] = tracks;
  // Undefined for any number of tracks but one. A single track is then named by its title in
  // quotes, while three tracks are named by their count.
  const oneTitle = tracks.length === 1 ? song?.title : undefined;
  const count = countNoun(tracks.length, 'song');
  const what = oneTitle === undefined ? count : `"${oneTitle}"`;

  // The tap counts as long as the playlist still has the updatedAt it had when tapped. Tapped at
  // 100, the row shows the tap; once the library delivers the record with 105, the row's own
  // membership is shown again.
  const stateOf = ({ playlist, state }: PickerRow) => {
    const tap = tapped[playlist.id];
    return tap?.updatedAt === playlist.updatedAt ? tap.state : state;
  };

  // Failures aren't caught here: they reach runAction in tap, and no news is set for a change that
  // didn't happen.
  async function change({ id, name }: PlaylistRecord, action: 'add' | 'remove'): Promise<void> {
    if (action === 'add') {
      await addToPlaylist(id, tracks);
      setNews(`Added ${what} to ${name}`);
      return;
    }
    // The Undo button holds on to these removed entries and hands them back for restoring, so it
    // needs nothing from the sheet, which may be closed by then.
    const removed = await removeFromPlaylist(id, ids);
    setNews(`Removed ${what} from ${name}`);
    toast({
      title: `Removed from ${name}`,
      description: oneTitle ?? count,
      action: {
        label: 'Undo',
        onClick: () => void runAction(() => restorePlaylistEntries(removed)),
      },
    });
  }

  async function tap(row: PickerRow): Promise<void> {
    const { id, updatedAt } = row.playlist;
    if (tapped[id]?.busy) return;
    // Decided from the state on screen, not from row.state, so a second tap reverses the first
    // even if the library hasn't followed yet.
    const action = membershipAction(stateOf(row));
    const tap: Tapped = { state: action === 'add' ? 'in' : 'out', updatedAt, busy: true };
    // Set before the wait, so the box changes at once and the busy check above can stop a repeated
    // tap.
    setTapped((all) => ({ ...all, [id]: tap }));
    const worked = await runAction(() => change(row.playlist, action));
    // After success the tap stays, no longer busy, until the record's updatedAt changes. After a
    // failure it is dropped, and the row falls back to what the library says. Working on the
    // latest map keeps taps on other playlists that came in meanwhile.
    setTapped(({ [id]: _, ...rest }) =>
      worked ? { ...rest, [id]: { ...tap, busy: false } } : rest,
    );
  }

  // Resolves to whether it worked, which NewPlaylist needs to know before it closes its form.
  const create = (name: string) =>
    runAction(async () => {
      const playlist = await playlistFromTracks(name, tracks);
      setMadeHere((made) => [playlist.id, ...made]);
      // The search text often became the new name; clearing it brings the whole list back.
      setQuery('');
      setNews(`Made ${playlist.name} with ${what} in it`);
    });

  return (
    <Sheet
      open={open}
      onClose={libraryDialogs.close}
      title="Add to a playlist"
      description={oneTitle === undefined ? count : `${oneTitle} · ${song?.artist}`}
      size="sm"
      footer={
        <Button variant="primary" onClick={libraryDialogs.close}>
          Done
        </Button>
      }
    >
      {searchable && (
        <TextField
          className="qn-picker-search"
          icon="search"
          type="search"
          placeholder="Find a playlist"
          aria-label="Find a playlist"
          value={query}
          onChange={setQuery}
          // On a phone the keyboard would cover the playlists.
          data-autofocus={wide || undefined}
        />
      )}
      {/* biome-ignore lint/a11y/useSemanticElements: a fieldset can't be laid out as a list */}
      <div className="qn-picker" role="group" aria-label="Playlists">
        <NewPlaylist what={what} suggestion={query.trim()} onCreate={create} />
        {rows.map((row) => (
          <PlaylistPickRow
            key={row.playlist.id}
            row={row}
            state={stateOf(row)}
            busy={tapped[row.playlist.id]?.busy}
            onToggle={() => void tap(row)}
          />
        ))}
        {query.trim() && rows.length + locked.length === 0 && (
          <p className="qn-picker__none">No playlist called "{query.trim()}".</p>
        )}
        {locked.length > 0 && <p className="qn-picker__label">From other apps</p>}
        {locked.map((row) => (
          <PlaylistPickRow key={row.playlist.id} row={row} state={row.state} />
        ))}
      </div>
      <p className="qn-unseen" role="status">
        {news}
      </p>
    </Sheet>
  );
}

interface NewPlaylistProps {
  what: string;
  /** The name it starts with. */
  suggestion: string;
  /**
   * Resolves to false when the playlist couldn't be made; the form then stays open with the name.
   */
  onCreate(name: string): Promise<boolean>;
}

/**
 * Switches between a button and a small form. The name doubles as the switch: undefined is closed,
 * and any string is open, even an empty one.
 */
function NewPlaylist({ what, suggestion, onCreate }: NewPlaylistProps) {
  /** None while the form is closed. */
  const [name, setName] = useState<string>();
  const button = useRef<HTMLButtonElement>(null);
  // A ref and not state, because a second submit can come before the next render and must already
  // see it.
  const creating = useRef(false);
  const plus = (
    <span className="qn-pick__plus">
      <Icon name="plus" />
    </span>
  );
  // Compared with undefined on purpose: a plain truth test would close the form whenever the field
  // is emptied.
  if (name === undefined) {
    return (
      <button ref={button} type="button" className="qn-pick" onClick={() => setName(suggestion)}>
        {plus}
        <span className="qn-pick__text">
          <span className="qn-pick__title">New playlist</span>
          <span className="qn-pick__sub">With {what} in it</span>
        </span>
      </button>
    );
  }
  const submit = async (event: SubmitEvent) => {
    event.preventDefault();
    // A double click is two submits, and each would make a playlist.
    if (creating.current) return;
    creating.current = true;
    const made = await onCreate(name);
    // Released after a failure too, so Create can be pressed again.
    creating.current = false;
    if (!made) return;
    setName(undefined);
    // The button isn't in the document until the form has been replaced, so focusing it waits for
    // the next frame. Otherwise the focus would be lost with the form.
    requestAnimationFrame(() => button.current?.focus());
  };
  return (
    <form className="qn-pick qn-pick--form" onSubmit={submit}>
      {plus}
      <TextField
        placeholder="Name"
        aria-label="Name of the new playlist"
        maxLength={80}
        value={name}
        onChange={setName}
        autoFocus
      />
      <Button variant="primary" size="sm" type="submit">
        Create
      </Button>
    </form>
  );
}
