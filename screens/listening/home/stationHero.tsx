/*
 * Draws the tuned station as the large card on Home and lets the listener start, stop or edit it.
 * StationHero decides whether this station is the one on air, and the rest follows from that:
 * Words and the live status appear only then, and GoOnAir gives way to Now playing and Stop.
 * Starting goes through the radio, which changes its store, and the card draws itself anew from
 * there.
 */
import { type CSSProperties, useState } from 'react';
import {
  AvatarStack,
  Badge,
  Button,
  classNames,
  Icon,
  IconButton,
  Link,
  navigate,
  OnAirBadge,
  OutsideLink,
  runAction,
  StationArt,
  StationDial,
} from '@/components';
import type { Host, Station } from '@/core/db';
import type { RadioState } from '@/core/radio';
import { hostsByIds, hostsStore, loadRadio, playerStore, radioStore, stopRadio } from '@/stores';
import { HostWords } from '../hostWords';
import { FocusChip } from '../player/focusChips';
import { CallButtons, QuickAnswers } from '../player/slots';
import { airStatus, noticeText, talkRhythm } from './heroTexts';
import './stationHero.css';

/** Characters; above that the letters are smaller. */
const longName = 20;

/** The tuned station: who is on it, what they say, and the way on air. */
export function StationHero({ station }: { station: Station }) {
  const { id, name, description, color, frequency, hostIds } = station;
  // Takes the whole radio state, so each change of it draws the card again, captions included.
  const radio = radioStore();
  const hosts = hostsStore((state) => state.hosts);
  const lineup = hostsByIds(hosts, hostIds);
  // Both halves are needed: while another station plays, this card must still offer to go on air
  // and must not show the other one's words.
  const onAir = radio.onAir && radio.stationId === id;
  return (
    <section
      className="qn-hero"
      aria-label="Your station"
      style={{ '--tint': color } as CSSProperties}
    >
      <StationDial frequency={frequency} className="qn-hero__dial" />
      <div className="qn-hero__inner">
        <div className="qn-hero__head">
          <p className="qn-hero__badges">
            <OnAirBadge onAir={onAir} />
            <Badge>{frequency} FM</Badge>
          </p>
          <h2
            className={classNames('qn-hero__name', name.length > longName && 'qn-hero__name--long')}
          >
            {name}
          </h2>
        </div>
        <div className="qn-hero__art">
          <StationArt color={color} frequency={frequency} fluid />
        </div>
        <div className="qn-hero__body">
          {description && <p className="qn-hero__about">{description}</p>}
          {onAir && <Words radio={radio} />}
          {lineup.length > 0 && (
            <Lineup lineup={lineup} station={station} radio={onAir ? radio : undefined} />
          )}
          <FocusChip station={station} variant="home" />
          {onAir && <QuickAnswers variant="hero" />}
          <div className="qn-hero__actions">
            {onAir ? (
              <Button variant="primary" size="lg" onClick={() => navigate('/now-playing')}>
                Now playing
              </Button>
            ) : (
              <GoOnAir stationId={id} />
            )}
            <CallButtons variant="hero" />
            {onAir && (
              <Button
                icon="stop"
                size="lg"
                aria-label="Stop the station"
                onClick={() => void runAction(stopRadio)}
              >
                Stop
              </Button>
            )}
            <IconButton
              icon="edit"
              label="Edit station"
              size="lg"
              onClick={() => navigate(`/stations/${id}`)}
            />
          </div>
        </div>
      </div>
    </section>
  );
}

interface LineupProps {
  lineup: readonly Host[];
  station: Station;
  /** While the station is on air. */
  radio?: RadioState;
}

/**
 * Off air the line reads like "Maya & Leo on the mic · talks every 3 songs", on air like "Maya &
 * Leo · Maya is on the mic".
 */
function Lineup({ lineup, station, radio }: LineupProps) {
  const live = playerStore((state) => state.live);
  // Off air there is no radio, so the id sought is undefined and matches no host. On air with
  // nobody of the lineup speaking, the status names the first host instead.
  const speaking = lineup.find((host) => host.id === radio?.speakingHostId);
  return (
    <p className="qn-hero__hosts">
      <AvatarStack people={lineup} size={30} speakingId={speaking?.id} aria-hidden />
      <span>
        <b>{lineup.map(({ name }) => name).join(' & ')}</b>
        {radio
          ? ` · ${airStatus(radio, { live, speaker: (speaking ?? lineup[0])?.name })}`
          : ` on the mic · ${talkRhythm(station.talkEvery)}`}
      </span>
    </p>
  );
}

/** The line being spoken; between the breaks, what went wrong with the last one. */
function Words({
  radio: { phase, caption, lineIndex, notice, noticeLink },
}: {
  radio: RadioState;
}) {
  // Caption and notice exclude each other, as a notice waits until the talking is over. The box
  // with the status role stays while both are missing, so screen readers hear the text as a change
  // within it. The line index as key mounts the words afresh for each line, even if two lines read
  // the same.
  const talking = phase === 'talking';
  return (
    <div className="qn-hero__words" role="status">
      {talking && caption && (
        <HostWords key={lineIndex} className="qn-hero__caption" text={caption} />
      )}
      {!talking && notice && (
        <p className="qn-hero__notice">
          <Icon name="info" size={18} />
          <span>
            {noticeText(notice)} <NoticeLink link={noticeLink} />
          </span>
        </p>
      )}
    </div>
  );
}

/**
 * A url that starts with a slash is a page of the app and goes through the router; others open as
 * outside links. A notice without a link points to the brains and voices.
 */
function NoticeLink({ link }: { link: RadioState['noticeLink'] }) {
  if (link?.url.startsWith('/')) return <Link to={link.url}>{link.label}</Link>;
  if (link) return <OutsideLink href={link.url}>{link.label}</OutsideLink>;
  return (
    <>
      Check <Link to="/settings/brains">Brains</Link> and <Link to="/settings/voices">Voices</Link>.
    </>
  );
}

/**
 * Shows the button as loading from the click until the start has settled.
 */
function GoOnAir({ stationId }: { stationId: string }) {
  const [starting, setStarting] = useState(false);
  const start = async () => {
    setStarting(true);
    // The radio is loaded only on this click, so the first start also waits for its code. The
    // loading state is cleared after runAction, which therefore has to resolve when the start
    // fails, too.
    await runAction(async () => (await loadRadio()).start(stationId));
    setStarting(false);
  };
  return (
    <Button variant="primary" size="lg" icon="radio" loading={starting} onClick={start}>
      Go on air
    </Button>
  );
}
