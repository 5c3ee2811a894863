/*
 * Draws one playlist as a checkbox row. It keeps no state: the parent passes the membership to
 * show and acts on the toggle.
 */
import { Icon } from '@/components';
import type { PickerRow, PlaylistMembership } from '@/core/music';
import { countNoun } from '@/core/text';
import { PlaylistCover } from '../playlistCover';

interface PlaylistPickRowProps {
  row: PickerRow;
  state: PlaylistMembership;
  /**
   * Announced to assistive technology but doesn't disable the button; ignoring further taps is up
   * to the parent.
   */
  busy?: boolean;
  /**
   * Left out for locked rows. Their lockedReason disables the button and takes the place of the
   * song count.
   */
  onToggle?(): void;
}

/**
 * Turns membership into aria-checked, where mixed is the value for a box that is neither on nor
 * off.
 */
const checked = { in: true, some: 'mixed', out: false } as const;

/** A playlist that songs can be put into. */
export const PlaylistPickRow = ({
  row: { playlist, lockedReason },
  state,
  busy,
  onToggle,
}: PlaylistPickRowProps) => (
  // biome-ignore lint/a11y/useSemanticElements: a row with a cover and two lines
  <button
    type="button"
    className="qn-pick"
    role="checkbox"
    aria-checked={checked[state]}
    aria-busy={busy || undefined}
    disabled={Boolean(lockedReason)}
    onClick={onToggle}
  >
    <PlaylistCover playlist={playlist} size={44} />
    <span className="qn-pick__text">
      <span className="qn-pick__title">{playlist.name}</span>
      <span className="qn-pick__sub">
        {lockedReason ?? countNoun(playlist.trackIds.length, 'song')}
      </span>
    </span>
    <span className="qn-pick__box" data-state={state}>
      {state !== 'out' && <Icon name={state === 'in' ? 'check' : 'minus'} size={14} />}
    </span>
  </button>
);
