/*
 * Shows one break: when it aired, its lines with their speakers, and the songs and topics around
 * it. The full card can also replay, report and delete the break, while the compact one keeps to
 * the head and the first lines. The replay hook tells which line is being spoken, and that one
 * value drives both the play button and the mark on the line. Speakers are looked up by id among
 * the hosts at each render, so a renamed host appears under the new name on old breaks too.
 */
import { type CSSProperties, useId } from 'react';
import { Avatar, Badge, Card, classNames, Icon, IconButton, runAction } from '@/components';
import type { BreakRecord, Host, HostAvatar, Station } from '@/core/db';
import { deleteBreak, topicLabels } from '@/core/radio';
import { breakSongsText } from './breaks';
import { ReportButton } from './player/reportButton';
import { useReplay } from './replay';
import './breakCard.css';

export interface BreakCardProps {
  brk: BreakRecord;
  /** All there are. */
  hosts: readonly Host[];
  /** Of the break, while it exists. */
  station?: Station;
  /**
   * Has an effect only if `station` is given as well.
   */
  showStation?: boolean;
  /** The first lines, without buttons. */
  compact?: boolean;
  /** Makes the whole card a button. */
  onOpen?(): void;
}

const compactLines = 2;
/**
 * Stands in for a speaker whose id is not among `hosts`, so that the lines of a deleted host can
 * still be shown.
 */
const formerHost: { name: string; avatar: HostAvatar } = {
  name: 'A former host',
  avatar: { kind: 'monogram', value: '?', color: 'slate' },
};

/**
 * The undefined locale means that of the browser, so the same moment may read 3:05 PM or 15:05.
 */
const timeOf = (at: number) =>
  new Date(at).toLocaleTimeString(undefined, { hour: 'numeric', minute: '2-digit' });

/** Something the hosts said on air. */
export function BreakCard({
  brk,
  hosts,
  station,
  showStation,
  compact = false,
  onOpen,
}: BreakCardProps) {
  const { at, topics } = brk;
  // `playing` is the place of a line, and undefined while nothing plays. The first line is 0, so
  // the checks below compare with undefined; a test for truth would offer "Play again" during that
  // line.
  const { playing, play, stop } = useReplay(brk, hosts);
  // Ties the button in the head to the lines: by itself it would announce nothing but a time.
  const linesId = useId();
  // Cut from the start, so a line's place is the same in both forms of the card and can be
  // compared with `playing`.
  const lines = compact ? brk.lines.slice(0, compactLines) : brk.lines;
  // A compact card of five lines shows two and "+3 more". On a full card this is 0 and the note is
  // left out.
  const more = brk.lines.length - lines.length;
  // `at` must be a valid time, as `toISOString` throws a RangeError on an invalid date and the
  // card would fail to render.
  const time = <time dateTime={new Date(at).toISOString()}>{timeOf(at)}</time>;

  return (
    <Card as="article" className={classNames('qn-break', compact && 'qn-break--compact')}>
      <header className="qn-break__head">
        <span className="qn-break__about">
          {onOpen ? (
            <button
              type="button"
              className="qn-break__open"
              aria-describedby={linesId}
              onClick={onOpen}
            >
              {time}
            </button>
          ) : (
            time
          )}
          {showStation && station && (
            <span
              className="qn-break__station"
              style={{ '--tint': station.color } as CSSProperties}
            >
              {station.name}
            </span>
          )}
          {topics.includes('callin') && <Badge tone="warm">Call-in</Badge>}
        </span>
        {!compact && (
          <span className="qn-break__buttons">
            <IconButton
              size="sm"
              icon={playing === undefined ? 'play' : 'stop'}
              label={playing === undefined ? 'Play again' : 'Stop'}
              onClick={() => (playing === undefined ? runAction(play) : stop())}
            />
            <ReportButton size="sm" target={brk} stationName={station?.name} />
            <IconButton
              size="sm"
              icon="trash"
              label="Delete from history"
              onClick={() => runAction(() => deleteBreak(brk.id))}
            />
          </span>
        )}
      </header>
      <ol className="qn-break__lines" id={linesId}>
        {lines.map(({ hostId, text }, place) => {
          const { name, avatar } = hosts.find(({ id }) => id === hostId) ?? formerHost;
          const speaking = place === playing;
          return (
            <li
              // biome-ignore lint/suspicious/noArrayIndexKey: a line may be said twice, and none moves
              key={place}
              className="qn-break__line"
              aria-current={speaking || undefined}
            >
              <Avatar
                avatar={avatar}
                name={name}
                size={compact ? 28 : 32}
                speaking={speaking}
                aria-hidden
              />
              <b className="qn-break__name">{name}</b>
              <span className="qn-break__text">{text}</span>
            </li>
          );
        })}
        {more > 0 && <li className="qn-break__more">+{more} more</li>}
      </ol>
      {!compact && <Surroundings brk={brk} />}
    </Card>
  );
}

/** The songs around a break, and what it was about. */
function Surroundings({ brk }: Pick<BreakCardProps, 'brk'>) {
  const songs = breakSongsText(brk);
  const labels = topicLabels(brk.topics);
  // `breakSongsText` gives an empty string when it has no song to name. Without topics as well,
  // the footer would be an icon with nothing beside it.
  if (!songs && labels.length === 0) return null;
  return (
    <footer className="qn-break__foot">
      <Icon name="music" size={16} />
      <span className="qn-break__about">
        {songs && <span className="qn-break__songs">{songs}</span>}
        {labels.map((label) => (
          <span key={label} className="qn-break__topic">
            {label}
          </span>
        ))}
      </span>
    </footer>
  );
}
