/*
 * Draws the card of one source from a finished `SourceReport`: its connection, the stations that
 * use it, a preview of what the hosts get and a button to set it up. It loads nothing itself. The
 * only state is whether the preview is unfolded, and each card keeps its own. The text helpers are
 * plain functions of the report, and `stationsLine` is exported so that tests can reach it.
 */
import { useId, useState } from 'react';
import { AccountCard, AccountHint, Button, Icon, navigate, timeAgo } from '@/components';
import { countNoun } from '@/core/text';
import type { SourceReport } from './sources';
import './hostsSee.css';

const shownItems = 6;

/** Which stations speak of a source. */
export function stationsLine({
  on,
  off,
  connected,
}: Pick<SourceReport, 'on' | 'off' | 'connected'>): string {
  // With nothing on, the `off` list tells two cases apart: stations exist but all have it off, or
  // there are none. The connection isn't mentioned in either.
  if (on.length === 0) return off.length > 0 ? 'Off on every station' : 'No stations yet';
  // Needs at least two, so a lone station is named and not called "all 1 stations".
  const all = on.length > 1 && off.length === 0;
  const stations = all ? `all ${on.length} stations` : on.join(', ');
  // For A and B on, none off and no connection, this gives "On for all 2 stations once it is
  // connected".
  const line = `On for ${stations}${connected ? '' : ' once it is connected'}`;
  return off.length > 0 ? `${line}. Off for ${off.join(', ')}` : line;
}

/**
 * Parts that don't apply come out as false or undefined and are filtered away before joining, so
 * no stray dots remain. A source that isn't connected shows only its stations, and one without a
 * `fetchedAt` leaves out when it was checked.
 */
function factsLine(s: SourceReport): string {
  const { connected, preview, fetchedAt } = s;
  return [
    stationsLine(s),
    connected &&
      (preview.length > 0 ? `${countNoun(preview.length, 'item')} right now` : 'Nothing right now'),
    connected && fetchedAt && `checked ${timeAgo(fetchedAt)}`,
  ]
    .filter(Boolean)
    .join(' · ');
}

/** One source of the listener's day: how it stands, and what the hosts get from it. */
export function SourceCard({ s }: { s: SourceReport }) {
  const [all, setAll] = useState(false);
  // Several of these cards stand on one page, so the id that `aria-controls` points to has to be
  // unique for each.
  const listId = useId();
  const { icon, title, how, connected, preview, error, note, setup } = s;
  // Cuts only what is drawn. The counts in the facts line and on the button use the full preview.
  const shown = all ? preview : preview.slice(0, shownItems);
  return (
    <AccountCard
      icon={icon}
      tone={connected ? 'ok' : 'neutral'}
      title={title}
      status={how}
      badge={connected ? { label: 'Connected', tone: 'ok', dot: true } : { label: 'Not connected' }}
    >
      <p className="qn-hosts-see__facts">{factsLine(s)}</p>
      {error && (
        <p className="qn-hosts-see__error">
          <Icon name="warning" size={18} />
          Last try failed. {error}
        </p>
      )}
      {preview.length > 0 && (
        <div className="qn-hosts-see__preview">
          <h4>What the hosts get</h4>
          <ul id={listId}>
            {shown.map(({ text, detail }, row) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: two may read the same
              <li key={row}>
                {text}
                {detail && <small>{detail}</small>}
              </li>
            ))}
          </ul>
          {preview.length > shownItems && (
            <Button
              size="sm"
              variant="ghost"
              aria-expanded={all}
              aria-controls={listId}
              onClick={() => setAll(!all)}
            >
              {all ? 'Show fewer' : `Show all ${preview.length}`}
            </Button>
          )}
        </div>
      )}
      {note && <AccountHint>{note}</AccountHint>}
      <Button
        size="sm"
        className="qn-hosts-see__setup"
        variant={connected ? 'ghost' : undefined}
        aria-label={`${setup.label}: ${title}`}
        onClick={() => navigate(setup.to)}
      >
        {setup.label}
      </Button>
    </AccountCard>
  );
}
