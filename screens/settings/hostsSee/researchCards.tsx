/*
 * Groups the cards about hosts looking things up: the switches, what was found out for the coming
 * day, and the log. `ResearchCards` finds out whether the station has an AI brain and what the
 * server offers, and passes that down as props. The switches write to the `lookups` part of the
 * connection settings, which the cards read from the store again. The log is mounted from the
 * start and merely hidden until `withLog`, so its loading doesn't wait for the other cards.
 */
import { AccountCard, AccountHint, Button, navigate, Toggle, useAsync } from '@/components';
import { agentStatus, hostBrainFor } from '@/core/brains';
import type { ConnectionSettings, Station } from '@/core/db';
import type { ResearchItem } from '@/core/research';
import {
  hostsStore,
  providersStore,
  sessionStore,
  settingsStore,
  useCurrentStation,
  useOnlineEdition,
} from '@/stores';
import { switchConnections } from '../changeConnections';
import { FoundOutCard } from './foundOutCard';
import { LookupLog } from './lookupLog';

/** What is coming up in the listener's day, and the station whose hosts prepare for it. */
export interface ResearchDay {
  station: Station;
  items: ResearchItem[];
}

interface ResearchCardsProps {
  /**
   * Missing while the preview is being made or when it gave nothing. The card on findings is then
   * left out.
   */
  desk?: ResearchDay;
  /** How often the listener has asked for a new look at everything. */
  fresh: number;
  /** Until then the log is read, but not shown. */
  withLog: boolean;
}

export function ResearchCards({ desk, fresh, withLog }: ResearchCardsProps) {
  const current = useCurrentStation();
  // The previewed station goes first, so the switches and the findings speak of the same hosts.
  // The current one fills in until the preview is there.
  const hasBrain = useStationHasBrain(desk?.station ?? current);
  // Serves as a reload key: signing in, out or over to another account changes it, and the status
  // is asked for again.
  const userId = sessionStore(({ available, session }) => available && session?.user.id);
  // The first load passes false. Once the listener has asked for a new look, each load passes
  // true.
  const { data: status } = useAsync(() => agentStatus(fresh > 0), [fresh, userId]);
  // A setting that was never saved counts as on. Only an explicit false turns lookups off, here
  // and in the card below.
  const enabled = settingsStore(({ settings }) => settings.connections.lookups?.enabled !== false);
  return (
    <>
      <LookupsCard hasBrain={hasBrain} web={status?.tools.web === true} />
      {desk && <FoundOutCard desk={desk} canLook={hasBrain === true && enabled} fresh={fresh} />}
      <div hidden={!withLog}>
        <LookupLog fresh={fresh} />
      </div>
    </>
  );
}

/** Whether a host of the station has an AI; nothing until that is known. */
function useStationHasBrain(station: Station | undefined): boolean | undefined {
  // Subscribing to hosts and brains makes the answer follow edits to either, though `find` itself
  // only takes the station.
  const hosts = hostsStore((state) => state.hosts);
  const brains = providersStore((state) => state.brains);
  // Lists just the fields whose change calls for a new answer, so renaming a host doesn't trigger
  // one.
  const parts = [
    station?.hostIds,
    hosts.map(({ id, brainId }) => [id, brainId]),
    brains.map(({ id, kind }) => [id, kind]),
  ];
  // Without a station this gives false, not undefined.
  const find = async () => Boolean(station && (await hostBrainFor(station)));
  // The key is compared as text. The arrays are built anew on each render and would restart the
  // lookup every time if passed as they are.
  return useAsync(find, [JSON.stringify(parts)]).data;
}

/**
 * Keeps the other switch: `{ enabled: false }` over `{ enabled: true, web: false }` leaves `web:
 * false` in place for when lookups come back on.
 */
const change = (changed: ConnectionSettings['lookups']) =>
  switchConnections(({ lookups }) => ({ lookups: { ...lookups, ...changed } }));

interface LookupsCardProps {
  /** Nothing while that is being worked out. */
  hasBrain: boolean | undefined;
  /** Whether the server offers to search the web. */
  web: boolean;
}

/**
 * `hasBrain` has three states. While it is undefined the badge is hidden and the main switch is
 * disabled. False forces the switch off and offers the way to Hosts, and true lets the saved
 * setting decide.
 */
function LookupsCard({ hasBrain, web }: LookupsCardProps) {
  const lookups = settingsStore(({ settings }) => settings.connections.lookups);
  const online = useOnlineEdition();
  // Only a known lack of a brain counts as off, so the switch doesn't jump from off to on when the
  // answer arrives. The saved setting isn't changed by this.
  const isOn = hasBrain !== false && lookups?.enabled !== false;
  const badge = isOn ? ({ label: 'On', tone: 'ok', dot: true } as const) : { label: 'Off' };
  return (
    <AccountCard
      id="lookups"
      icon="search"
      tone={isOn ? 'ok' : 'neutral'}
      title="Looking things up"
      status="Hosts read up on what is coming up in your day"
      badge={hasBrain === undefined ? undefined : badge}
    >
      <Toggle
        label="Hosts can look things up"
        description={
          hasBrain === false
            ? "Your hosts read scripted lines, so they don't look things up. Give a host an AI brain in Hosts."
            : 'Calendar details, related emails, your Notion pages and the links in them.'
        }
        checked={isOn}
        disabled={!hasBrain}
        onChange={(enabled) => change({ enabled })}
      />
      {hasBrain === false && (
        <Button className="qn-research__start" size="sm" onClick={() => navigate('/hosts')}>
          Open Hosts
        </Button>
      )}
      {web && (
        <Toggle
          label="Search the web"
          description={
            online
              ? 'Uses your Tembrel AI allowance. Only the search words are sent.'
              : "Uses this server's search. Only the search words are sent."
          }
          checked={isOn && lookups?.web !== false}
          disabled={!isOn}
          onChange={(web) => change({ web })}
        />
      )}
      <AccountHint>
        Your hosts read only what you connected, and only to talk about your day and answer your
        questions. Every lookup is listed below.
        {web && ' Web searches send only the search words.'}
      </AccountHint>
    </AccountCard>
  );
}
