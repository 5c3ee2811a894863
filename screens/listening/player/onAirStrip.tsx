/*
 * Draws the strip that tells whether a host is talking, getting ready or due back after some
 * songs. OnAirStrip reads the radio, player, station and hosts from their stores, settles whose
 * face and name to show, and leaves the wording outside of speech to namesOffMic and
 * captionOffMic. In the sheet variant it also offers a report of the break that toReport picks.
 */
import { Avatar, AvatarStack, classNames } from '@/components';
import type { Host } from '@/core/db';
import type { RadioState } from '@/core/radio';
import { hostsByIds, hostsStore, playerStore, radioStore, useStation } from '@/stores';
import { ReportButton } from './reportButton';
import type { ReportTarget } from './reportSheet';
import { CallButtons } from './slots';
import './onAirStrip.css';

interface OnAirStripProps {
  variant?: 'sheet' | 'bar' | 'mini';
  /** All the time on air, or only around what the hosts say. */
  when?: 'onair' | 'talking';
  /** What is said stands on the same screen, larger. */
  wordsElsewhere?: boolean;
  className?: string;
}

/**
 * Pixels for a lone avatar; the stack takes three quarters, so 48 becomes 36 and 36 becomes 27.
 */
const sizes = { sheet: 48, bar: 36, mini: 36 };

/** Who is on the mic, and what they say or when they will say something again. */
export function OnAirStrip({
  variant = 'sheet',
  when = variant === 'mini' ? 'talking' : 'onair',
  wordsElsewhere,
  className,
}: OnAirStripProps) {
  const radio = radioStore();
  const live = playerStore((state) => state.live);
  const station = useStation(radio.stationId);
  const hosts = hostsStore((state) => state.hosts);

  // Stays undefined outside the talking phase, and also when the speaker's id is not among the
  // hosts; the off-mic wording then takes over.
  const speaking =
    radio.phase === 'talking' ? hosts.find(({ id }) => id === radio.speakingHostId) : undefined;
  const preparing = radio.phase === 'preparing';
  // The store hooks must stay above this return, since React needs the same hooks on each render.
  if (!radio.onAir || (when === 'talking' && !speaking && !preparing)) return null;

  const lineup = hostsByIds(hosts, station?.hostIds ?? []);
  // With nobody speaking, the station's first host lends face and name while a break is prepared.
  const person = speaking ?? lineup[0];
  const alone = speaking || preparing || lineup.length < 2;
  const size = sizes[variant];
  return (
    <section
      className={classNames('qn-onair', `qn-onair--${variant}`, className)}
      aria-label="On air"
      aria-live="polite"
    >
      {alone ? (
        person && (
          <Avatar
            avatar={person.avatar}
            name={person.name}
            size={size}
            speaking={Boolean(speaking)}
            aria-hidden
          />
        )
      ) : (
        <AvatarStack people={lineup} size={size * 0.75} aria-hidden />
      )}
      <div className="qn-onair__text">
        <p className="qn-onair__kicker">
          <i className="qn-onair__dot" aria-hidden="true" />
          <span className="qn-onair__names">
            On air · {speaking?.name ?? namesOffMic(preparing, person, lineup)}
          </span>
        </p>
        {/* A new element for each line, so that it comes in anew. */}
        <p key={`${radio.phase} ${radio.lineIndex}`} className="qn-onair__caption">
          {!speaking
            ? captionOffMic(radio, live)
            : wordsElsewhere
              ? 'Talking to you now'
              : radio.caption}
        </p>
      </div>
      {variant === 'sheet' ? (
        <div className="qn-onair__actions">
          <ReportButton target={toReport(radio, Boolean(speaking))} stationName={station?.name} />
          <CallButtons variant="sheet" />
        </div>
      ) : (
        <CallButtons variant="icons" />
      )}
    </section>
  );
}

function namesOffMic(preparing: boolean, person: Host | undefined, lineup: readonly Host[]) {
  if (preparing) return `${person?.name ?? 'Your host'} is getting ready`;
  // No hosts join to an empty string, which || replaces; ?? would let it through.
  return lineup.map(({ name }) => name).join(' & ') || 'Your hosts';
}

function captionOffMic(
  { phase, notice, nextBreakIn }: Pick<RadioState, 'phase' | 'notice' | 'nextBreakIn'>,
  live: boolean,
): string {
  // The order is the priority: preparing outranks a notice, and a notice outranks live streams and
  // song counts.
  if (phase === 'preparing') return 'Writing the next break...';
  if (notice) return notice;
  if (live) return 'Breaking in every few minutes';
  // Both 0 and 1 read as "after this song"; 3 reads as "in 3 songs".
  return nextBreakIn <= 1 ? 'On the mic after this song' : `On the mic in ${nextBreakIn} songs`;
}

/** The break on air, else the last one there was. */
function toReport({ script, lastBreak }: RadioState, talking: boolean): ReportTarget | undefined {
  // An empty script counts as none. Without a last break either, the result is undefined and
  // ReportButton draws no flag.
  return talking && script?.length ? { lines: script, at: Date.now() } : lastBreak;
}
