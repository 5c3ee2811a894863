/*
 * Shows what a station's music is narrowed to and lets the listener undo it. FocusChips lists the
 * picks, each removable by itself, and also tells when a focus ended for lack of songs; FocusChip
 * puts the same focus in one line that opens the queue. Both read the focus from the store and
 * change it through the music core, so neither keeps state of its own.
 */
import { Button, Chip, classNames, Icon, IconButton, runAction } from '@/components';
import type { Station } from '@/core/db';
import {
  allowsFocus,
  clearFocus,
  type FocusPick,
  focusLabel,
  focusWords,
  removePick,
} from '@/core/music';
import { clearFocusEnded, stationFocusStore, useStationFocus } from '@/stores';
import { showNowPlaying } from './nowPlaying';
import './focusChips.css';
import './playerChip.css';

const playEverything = (stationId: string) => void runAction(() => clearFocus(stationId));

/**
 * Wraps a single pick as a focus of its own, so it is worded by the same function as a whole
 * focus.
 */
const pickWords = (pick: FocusPick) => focusWords({ picks: [pick] });

/** What a station is narrowed to, pick by pick, or that nothing was left of it. */
export function FocusChips({ station, className }: { station: Station; className?: string }) {
  const focus = useStationFocus(station.id);
  // One record shared by all stations, so it has to be matched with this station before it is
  // shown.
  const ended = stationFocusStore((state) => state.ended);
  // Stands below the hooks, which must run in the same order on every render.
  if (!allowsFocus(station)) return null;
  // A current focus wins over the notice of an ended one. The unseen live text at the end of this
  // block repeats the whole focus, so that screen readers hear of it when a pick is removed.
  if (focus) {
    return (
      <div className={classNames('qn-focus-chips', className)}>
        <span className="qn-focus-chips__label">
          {focus.scope === 'library' ? 'From your library:' : 'Playing only:'}
        </span>
        <ul className="qn-focus-chips__picks" aria-label={focusLabel(focus)}>
          {focus.picks.map((pick) => (
            <li key={`${pick.kind} ${pick.name} ${pick.artist}`}>
              <Chip
                icon={pick.kind === 'album' ? 'album' : 'user'}
                removeLabel={`Stop playing only ${pickWords(pick)}`}
                onRemove={() => void runAction(() => removePick(station.id, pick))}
              >
                {pick.name}
              </Chip>
            </li>
          ))}
        </ul>
        <Button variant="ghost" size="sm" onClick={() => playEverything(station.id)}>
          Play everything
        </Button>
        <span className="qn-unseen" aria-live="polite">
          {focusLabel(focus)}
        </span>
      </div>
    );
  }
  // Covers both a notice for another station and no notice at all, since undefined never equals an
  // id.
  if (ended?.stationId !== station.id) return null;
  return (
    <div className={classNames('qn-focus-chips', className)}>
      <p className="qn-focus-chips__ended" role="status">
        No songs from {ended.words} are left here, so the station plays everything again.
      </p>
      <IconButton icon="close" label="Dismiss" size="sm" onClick={clearFocusEnded} />
    </div>
  );
}

interface FocusChipProps {
  station?: Station;
  variant: 'bar' | 'mini' | 'sheet' | 'home';
  /** Beside the way to Up next, for the one that stands in Now Playing. */
  onOpen?(): void;
}

/** The same in one short line, for the player's surfaces. */
export function FocusChip({ station, variant, onOpen }: FocusChipProps) {
  // The hook runs even without a station, as it can't be skipped; the check below then draws
  // nothing.
  const focus = useStationFocus(station?.id);
  const first = focus?.picks[0];
  // A focus with an empty list of picks has no first one to name, so it draws nothing either. Only
  // the first is named and the rest are counted: three picks show the first name and +2.
  if (!station || !focus || !first || !allowsFocus(station)) return null;
  const label = focusLabel(focus);
  return (
    <span className={classNames('qn-player-chip', `qn-player-chip--${variant}`)}>
      <button
        type="button"
        className="qn-player-chip__main"
        aria-label={`${label}. Open Up next`}
        title={label}
        onClick={() => {
          // Switches Now Playing to its queue first, then tells the surface around the chip, if it
          // asked to know.
          showNowPlaying('queue');
          onOpen?.();
        }}
      >
        <Icon name={first.kind === 'album' ? 'album' : 'user'} size={16} />
        <span className="qn-player-chip__text">
          {focus.scope === 'library' ? `Library: ${first.name}` : `Only ${first.name}`}
        </span>
        {focus.picks.length > 1 && <b>+{focus.picks.length - 1}</b>}
      </button>
      {variant !== 'mini' && (
        <IconButton
          icon="close"
          label={`Play everything again (now only ${focusWords(focus)})`}
          size="sm"
          onClick={() => playEverything(station.id)}
        />
      )}
    </span>
  );
}
