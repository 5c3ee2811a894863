/*
 * Small controls and a badge that go with a single track. The like button runs its change through
 * runAction, the playlist button hands the track to the library's dialogs, and the badge draws
 * nothing unless the track has a device.
 */
import { Icon, IconButton, type IconButtonProps, platformIcons, runAction } from '@/components';
import type { Track } from '@/core/db';
import { toggleLike } from '@/core/music';
import { libraryDialogs, offlineText, onDeviceText, useTrackDevice } from '@/stores';
import './songButtons.css';

interface SongButtonProps {
  track: Track;
  size?: IconButtonProps['size'];
}

/** `keys` names the shortcut where there is one. */
export function LikeButton({ track, size, keys = '' }: SongButtonProps & { keys?: string }) {
  // A track that was never marked has no value here and counts as not liked.
  const liked = track.liked ?? false;
  return (
    <IconButton
      icon="heart"
      label={`${liked ? 'Remove from' : 'Add to'} Liked songs${keys}`}
      size={size}
      active={liked}
      iconProps={{ filled: liked }}
      onClick={() => void runAction(() => toggleLike(track))}
    />
  );
}

export function AddToPlaylistButton({ track, size = 'sm' }: SongButtonProps) {
  // Streams get no button, so callers can pass any track without checking its source.
  if (track.source === 'stream') return null;
  return (
    <IconButton
      icon="plus"
      label="Add to a playlist"
      size={size}
      aria-haspopup="dialog"
      onClick={() => libraryDialogs.addToPlaylist([track])}
    />
  );
}

/** Says where a song comes from that lives on another of the listener's devices. */
export function OnDeviceBadge({ track }: { track: Track }) {
  const device = useTrackDevice(track);
  if (!device) return null;
  // The same text serves as tooltip and label, so whether the device is online shows in words and
  // not by style alone.
  const text = device.online ? onDeviceText(device) : offlineText(device);
  return (
    <span className="qn-on-device" data-offline={!device.online || undefined} title={text}>
      {device.platform ? (
        <Icon name={platformIcons[device.platform]} size={13} />
      ) : (
        <i className="qn-on-device__dot" aria-hidden="true" />
      )}
      <span className="qn-on-device__text">{text}</span>
    </span>
  );
}
