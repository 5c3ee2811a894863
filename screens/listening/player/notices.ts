/*
 * Turns events of the player into toasts. Errors are held back by time, waiting notices by song.
 * The memory for waiting lives in the module, so it outlasts a change of player surface, while the
 * last error belongs to each tellNotices call.
 */
import { useEffect } from 'react';
import { toast } from '@/components';
import { type PlayerEvents, type PlayerState, player } from '@/core/player';
import { setOpenNowPlaying, setVideoWindowHidden } from '../video/videoWindow';
import { showNowPlaying } from './nowPlaying';

const sameErrorMs = 3000;
const longMs = 10_000;

/** The songs for which the listener was told why they wait; told again only after it changed. */
let toldVideo: string | undefined;
/**
 * Replaced by the closer of each new video notice, so it always ends the latest one.
 */
let closeVideoNotice = () => {};
let toldResume: string | undefined;

interface Source {
  on<Event extends keyof PlayerEvents>(
    event: Event,
    handler: (payload: PlayerEvents[Event]) => void,
  ): () => void;
}

/** Says what the player did by itself. Returns what ends it. */
export function tellNotices(source: Source): () => void {
  let lastError = { message: '', at: 0 };
  const stops = [
    source.on('error', ({ message }) => {
      const at = Date.now();
      // A held back error does not move the time: after one at 0 s, a repeat at 2 s is silent and
      // one at 3 s is told. A different message is told at once.
      const again = message === lastError.message && at - lastError.at < sameErrorMs;
      if (again) return;
      lastError = { message, at };
      toast.error('Could not play that song', message);
    }),
    source.on(
      'skipped',
      ({ track, reason }) => void toast({ title: `Skipped ${track.title}`, description: reason }),
    ),
    source.on('leftout', ({ count, reason }) => {
      // A count of 1200 reads "Its 1,200 songs were left out of what plays next."
      const songs =
        count === 1 ? 'Its song was' : `Its ${count.toLocaleString('en-US')} songs were`;
      toast({
        title: reason,
        description: `${songs} left out of what plays next.`,
        duration: 6000,
      });
    }),
    source.on('state', tellWaiting),
  ];
  return () => {
    for (const stop of stops) stop();
  };
}

function tellWaiting({ waiting, track }: PlayerState): void {
  // Any state but 'video' closes the notice and forgets the song, so the same song can be told
  // again.
  if (waiting !== 'video') {
    if (toldVideo) closeVideoNotice();
    toldVideo = undefined;
  } else if (toldVideo !== track?.id) {
    toldVideo = track?.id;
    closeVideoNotice = toast({
      title: 'Paused while the video is hidden',
      description:
        'Only YouTube songs are left to play, and they play only with the video on screen.',
      duration: longMs,
      action: { label: 'Show video', onClick: () => setVideoWindowHidden(false) },
    });
  }
  // Only the end of all waiting clears this; another reason in between keeps it.
  if (!waiting) toldResume = undefined;
  else if (waiting === 'resume' && toldResume !== track?.id) {
    toldResume = track?.id;
    toast({
      title: 'YouTube paused while Tembrel was closed',
      description: track && `${track.title} is ready to play on.`,
      duration: longMs,
      action: { label: 'Resume', onClick: () => void player.play() },
    });
  }
}

/** For the one player surface that the frame shows. */
export function usePlayerNotices(): void {
  // Also lends the video window the way to open Now Playing, and takes it back on unmount.
  useEffect(() => {
    const stop = tellNotices(player);
    setOpenNowPlaying(showNowPlaying);
    return () => {
      stop();
      setOpenNowPlaying(undefined);
    };
  }, []);
}
