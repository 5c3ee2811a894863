import type { Track } from '@/core/db';
import type { Deck } from './deck';
import type { Playback } from './playback';
import { mustWait } from './waiting';

/** The next song, which the idle deck has ready, so that it follows without a gap. */
export interface Standby {
  track: Track;
  deck: Deck;
  loading: Promise<void>;
  /** When it failed it is loaded anew at its turn: what was wrong may have passed. */
  state: 'loading' | 'ready' | 'failed' | 'playing';
}

export const otherDeck = ({ deck, decks }: Playback): Deck =>
  deck === decks[0] ? decks[1] : decks[0];

export function prepareNext(p: Playback): void {
  const track = p.queue.items[p.following(true)];
  if (p.fade || !track || p.standby?.track.id === track.id) return;
  takeStandby(p, undefined);
  // A station sends its sound as soon as it is asked.
  if (track.source === 'stream' || p.adapterFor(track) !== p.deck || mustWait(p, track)) return;
  const deck = otherDeck(p);
  const standby: Standby = { track, deck, loading: deck.load(track), state: 'loading' };
  p.standby = standby;
  standby.loading.then(
    () => {
      if (p.standby !== standby) return;
      standby.state = 'ready';
      p.mixer.setDeck(deck, 1);
      p.mixer.attach(deck);
    },
    () => {
      standby.state = 'failed';
    },
  );
}

/**
 * The current song has ended. Its follower sounds before anybody is told: by the time the page has
 * drawn what changed, the gap would be heard.
 */
export function playStandby(p: Playback): void {
  const { standby, holds } = p;
  const next = p.queue.items[p.following(true)];
  if (standby?.state !== 'ready' || standby.track.id !== next?.id) return;
  if (holds.pending || holds.running || mustWait(p, next)) return;
  standby.state = 'playing';
  p.graph?.resume();
  // The start that follows asks again, and tells what is wrong.
  standby.deck.play().catch(() => {});
}

/** What stands ready for this song. Anything else that the idle deck holds is let go. */
export function takeStandby(p: Playback, track: Track | undefined): Standby | undefined {
  const { standby } = p;
  p.standby = undefined;
  if (!standby || (standby.track.id === track?.id && standby.state !== 'failed')) return standby;
  p.release(standby.deck);
  return undefined;
}
