/*
 * Offers the actions for one song behind a button. The items come from a function handed to the
 * menu button, which reads the track and, in a playlist, the entry that the row shows. Choosing
 * one hands over to the queue, the router, a dialog or the database, and deleting the song asks
 * for confirmation first.
 */
import { Artwork, type IconButtonProps, navigate, runAction } from '@/components';
import type { Track } from '@/core/db';
import { albumId, artistId, deleteTracks, removePlaylistEntry, toggleLike } from '@/core/music';
import { addTracksToQueue, libraryDialogs, playTracksNext } from '@/stores';
import { type ActionMenuItem, MenuButton } from '../actionMenu/actionMenu';
import './trackMenu.css';

/** The entry of a playlist that a row shows. */
export interface PlaylistEntryRef {
  playlistId: string;
  /**
   * Place in the stored playlist, which can differ from the row on screen: `TrackList` takes it
   * from `indexMap` where there is one.
   */
  playlistIndex: number;
}

export interface TrackMoreButtonProps {
  track: Track;
  /**
   * Without it the item that removes the song from the playlist is hidden.
   */
  ctx?: PlaylistEntryRef;
  size?: IconButtonProps['size'];
  className?: string;
}

/** A song's "More" button with its menu. */
export const TrackMoreButton = ({ track, ctx, size = 'sm', className }: TrackMoreButtonProps) => (
  <MenuButton
    label={`More for ${track.title}`}
    menuLabel={`Actions for ${track.title}`}
    size={size}
    className={className}
    items={() => trackMenuItems(track, ctx)}
    header={() => (
      <div className="qn-track-head">
        <Artwork artworkId={track.artworkId} size={48} radius={8} icon={trackIcon(track)} />
        <b className="qn-track-head__title">{track.title}</b>
        <span className="qn-track-head__artist">{track.artist}</span>
      </div>
    )}
  />
);

export const trackIcon = ({ source }: Track) => (source === 'stream' ? 'radio' : 'music');

/**
 * Items that do not apply stay in the array and are marked hidden: a stream gets no links to an
 * album or artist, and a row outside a playlist has no entry to remove.
 */
function trackMenuItems(track: Track, ctx?: PlaylistEntryRef): ActionMenuItem[] {
  const isStream = track.source === 'stream';
  return [
    { icon: 'list-start', label: 'Play next', onSelect: () => playTracksNext([track]) },
    { icon: 'list-end', label: 'Add to queue', onSelect: () => addTracksToQueue([track]) },
    {
      icon: 'list-plus',
      label: 'Add to playlist',
      onSelect: () => libraryDialogs.addToPlaylist([track]),
    },
    {
      icon: track.liked ? 'heart-off' : 'heart',
      label: track.liked ? 'Remove from Liked songs' : 'Add to Liked songs',
      onSelect: () => runAction(() => toggleLike(track)),
    },
    {
      icon: 'album',
      label: 'Go to album',
      hidden: isStream,
      onSelect: () => navigate(`/library/albums/${albumId(track)}`),
    },
    {
      icon: 'user',
      label: 'Go to artist',
      hidden: isStream,
      onSelect: () => navigate(`/library/artists/${artistId(track.artist)}`),
    },
    {
      icon: 'close',
      label: 'Remove from this playlist',
      hidden: !ctx,
      // The place tells two entries of the same song apart, which the track's id alone could not.
      // The check on `ctx` is needed although the item is hidden without it, as `hidden` does not
      // narrow the type.
      onSelect: () =>
        ctx && runAction(() => removePlaylistEntry(ctx.playlistId, ctx.playlistIndex, track.id)),
    },
    {
      icon: 'trash',
      label: track.source === 'local' ? 'Delete from this device' : 'Remove from library',
      danger: true,
      onSelect: () => confirmDeleteTrack(track),
    },
  ];
}

/**
 * Nothing is deleted before `onConfirm` runs. The warning that the audio file itself is lost
 * appears just for a local song.
 */
function confirmDeleteTrack({ id, title, source }: Track): void {
  libraryDialogs.confirm({
    title: `Delete "${title}"?`,
    description:
      source === 'local'
        ? 'The audio file is removed from this device and from every playlist. This cannot be undone.'
        : 'It is removed from your library and playlists.',
    confirm: 'Delete',
    danger: true,
    onConfirm: () => deleteTracks([id]),
  });
}
