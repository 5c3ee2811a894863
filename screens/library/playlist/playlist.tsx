/*
 * Shows one playlist by its route id and lets the listener edit, queue, rename, export or delete
 * it. The entries come from useEntryEdits, which runs ahead of the store during an edit, and
 * shownEntries reduces them to the songs this device has. The list therefore speaks in rows while
 * the edits need places in the playlist, and entryOf translates between the two.
 */
import { useMemo, useState } from 'react';
import {
  Button,
  EmptyState,
  Icon,
  IconButton,
  navigate,
  Page,
  type ScreenProps,
} from '@/components';
import { lockedText } from '@/core/account';
import type { PlaylistRecord } from '@/core/db';
import { deletePlaylist, libraryStore, tracksById } from '@/core/music';
import { countNoun } from '@/core/text';
import { addTracksToQueue, libraryDialogs } from '@/stores';
import { type ActionMenuItem, MenuButton } from '../actionMenu/actionMenu';
import { CollectionHero } from '../collection/collectionHero';
import { SongCount } from '../collection/counts';
import { Missing } from '../collection/missing';
import { PlaylistCover } from '../playlistCover';
import { TrackList } from '../trackList/trackList';
import { exportPlaylist } from './exportPlaylist';
import { type ShownEntries, shownEntries } from './shownEntries';
import { useEntryEdits } from './useEntryEdits';
import './playlist.css';

/**
 * Shared by the hero, the missing screen and the deletion, so all of them lead to the same tab.
 */
const backTo = '/library?tab=playlists';

/**
 * Looks the record up and leaves the hooks that need one to PlaylistScreen, which is drawn only
 * when it exists.
 */
export function Playlist({ params: { id } }: ScreenProps) {
  // Gives undefined for an unknown id, and also once the open playlist is deleted, which swaps the
  // screen for Missing.
  const playlist = libraryStore(({ playlists }) => playlists.find((one) => one.id === id));
  return playlist ? (
    <PlaylistScreen playlist={playlist} />
  ) : (
    <Missing what="Playlist" icon="list" why="It may have been deleted." backTo={backTo} />
  );
}

/**
 * Holds the edit mode and joins the hero, the menu and the list over one set of shown entries.
 */
function PlaylistScreen({ playlist }: { playlist: PlaylistRecord }) {
  const { id, name, description, source } = playlist;
  const library = libraryStore((state) => state.tracks);
  // Has three states: undefined until the first edit, then true, then false after Done. The edit
  // button takes the focus only on false, so it gets it back from Done but does not grab it when
  // the page opens.
  const [editing, setEditing] = useState<boolean>();
  // These ids already hold edits that are still being stored; playlist.trackIds may lag behind
  // them.
  const { trackIds, move, remove } = useEntryEdits(playlist);
  // For entries a, b, c where b is not in the library, this gives the tracks a and c, the indexMap
  // [0, 2] and 1 missing.
  const shown = useMemo(() => shownEntries(trackIds, tracksById(library)), [trackIds, library]);
  const { tracks, indexMap } = shown;
  // Chooses the locked empty state over the plain one and adds the lock note to the meta line.
  const locked = Boolean(playlist.nameSealed);
  // Turns a row of the list into the entry's place in the playlist. With the indexMap [0, 2], row
  // 1 is entry 2; a row outside the map stands for itself.
  const entryOf = (row: number) => indexMap[row] ?? row;

  return (
    <Page>
      <CollectionHero
        kind={source === 'm3u' ? 'Imported playlist' : 'Playlist'}
        title={name}
        description={description}
        meta={<Meta {...shown} locked={locked} />}
        cover={<PlaylistCover playlist={playlist} fluid radius={14} />}
        colorFrom={tracks.find(({ artworkId }) => artworkId)?.artworkId}
        tracks={tracks}
        actions={
          <>
            {editing ? (
              <Button
                variant="accent"
                size="lg"
                icon="check"
                autoFocus
                onClick={() => setEditing(false)}
              >
                Done
              </Button>
            ) : (
              <IconButton
                icon="edit"
                label="Edit songs"
                variant="solid"
                size="lg"
                disabled={!tracks.length}
                autoFocus={editing === false}
                onClick={() => setEditing(true)}
              />
            )}
            <MenuButton
              label="More"
              menuLabel="Playlist actions"
              variant="solid"
              size="lg"
              items={() => menuItems(playlist, shown)}
            />
          </>
        }
        backTo={backTo}
      />
      <TrackList
        tracks={tracks}
        playlistId={id}
        indexMap={indexMap}
        label={`Songs in ${name}`}
        from={`Playlist · ${name}`}
        editing={
          editing
            ? {
                // Both ends are translated, or hidden entries would shift the result. With b
                // hidden in a, b, c, dragging row 0 to row 1 becomes move(0, 2) and leaves b, c,
                // a: the rows show c, a as dropped.
                onMove: (from, to) => move(entryOf(from), entryOf(to)),
                // Goes by place and not by song id, so of a song listed twice only the chosen
                // entry goes.
                onRemove: (row) => remove(entryOf(row)),
              }
            : undefined
        }
        empty={locked ? <Locked /> : <Empty />}
      />
    </Page>
  );
}

/**
 * The lock note needs at least one shown song, since without any the locked empty state tells the
 * same. The comparison with 0 matters too: a bare missing count of 0 would be printed as a digit.
 */
function Meta({ tracks, missing, locked }: ShownEntries & { locked: boolean }) {
  return (
    <>
      <SongCount tracks={tracks} />
      {missing > 0 && ` · ${countNoun(missing, 'song')} on another device`}
      {locked && tracks.length > 0 && (
        <span className="qn-playlist-locked">
          <Icon name="lock" size={14} />
          {lockedText}
        </span>
      )}
    </>
  );
}

/**
 * Passed to the list as its empty state when the name is sealed, with the way to the devices
 * settings as its action.
 */
const Locked = () => (
  <EmptyState
    icon="lock"
    title="Locked"
    description="Connect this device to Your devices to see these songs and playlists."
    actions={
      <Button
        variant="primary"
        icon="monitor-smartphone"
        onClick={() => navigate('/settings/devices')}
      >
        Your devices
      </Button>
    }
  />
);

/**
 * The counterpart for a playlist whose name is not sealed.
 */
const Empty = () => (
  <EmptyState
    icon="list"
    title="Nothing in here yet"
    description="Use the ... menu on any song and pick Add to playlist."
    actions={
      <Button variant="primary" onClick={() => navigate('/library')}>
        Browse your library
      </Button>
    }
  />
);

/**
 * Called through a function in the items prop, so each call builds the entries from the playlist
 * and songs of the latest drawing. Songs that are missing here count as none: with no shown song
 * there is nothing to queue and that entry is hidden.
 */
const menuItems = (playlist: PlaylistRecord, { tracks }: ShownEntries): ActionMenuItem[] => [
  {
    icon: 'list-end',
    label: 'Add to queue',
    hidden: !tracks.length,
    // Takes the shown songs in playlist order, including any edit not stored yet.
    onSelect: () => addTracksToQueue(tracks),
  },
  {
    icon: 'edit',
    label: 'Rename',
    // The account keeps the sealed name and would bring it back.
    hidden: Boolean(playlist.nameSealed),
    onSelect: () => libraryDialogs.editPlaylist(playlist),
  },
  { icon: 'download', label: 'Export as M3U', onSelect: () => exportPlaylist(playlist, tracks) },
  {
    icon: 'trash',
    label: 'Delete playlist',
    danger: true,
    onSelect: () => confirmDelete(playlist),
  },
];

/**
 * Asks before deleting. Only the playlist record goes, by its id; the name serves the question.
 */
const confirmDelete = ({ id, name }: PlaylistRecord) =>
  libraryDialogs.confirm({
    title: `Delete "${name}"?`,
    description: 'The songs stay in your library.',
    confirm: 'Delete',
    danger: true,
    onConfirm() {
      // First, so that Back does not lead to a playlist that is gone.
      navigate(backTo, { replace: true });
      // With the deletion first, this screen could turn into Missing before it is left. The result
      // is returned so that the dialog receives it.
      return deletePlaylist(id);
    },
  });
