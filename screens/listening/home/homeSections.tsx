/*
 * Stacks what Home shows under the station: the listener's list, the latest breaks, the hosts, the
 * topics of the show and the music. HomeSections waits until breaks and list are known and then
 * draws all of it together, since a late section would push down those below. The sections read
 * the stores for themselves and take from above only the station and its lineup, whose first host
 * counts as the lead.
 */
import { Button, Chip, lazyScreen, navigate, SectionHeader } from '@/components';
import type { BreakRecord, Host, Station } from '@/core/db';
import { hostsStore, sessionStore, stationsStore, yourListStore } from '@/stores';
import { BreakCard } from '../breakCard';
import { useBreaks } from '../breaks';
import { segmentList } from '../segments';
import { HomeMusic } from './homeMusic';
import { HostTile } from './hostTile';
import './homeSections.css';

/** Its code comes for who has a list, or hosts who may ask. Home stands without it, too. */
const { screen: HomeYourList } = lazyScreen(
  () => import('../list/homeYourList').catch(() => ({ HomeYourList: () => null })),
  'HomeYourList',
);

const shownBreaks = 3;
const shownHosts = 6;

interface HomeSectionsProps {
  station?: Station;
  /** The station's hosts. */
  lineup: readonly Host[];
}

/** What stands beneath the station. */
export function HomeSections({ station, lineup }: HomeSectionsProps) {
  // Undefined means the breaks are still loading, while an empty list means there are none. The
  // first holds everything back, the second only leaves out its section.
  const breaks = useBreaks(shownBreaks);
  const listReady = yourListStore((state) => state.ready);
  const hasList = yourListStore((state) => state.items.length > 0);
  // Selects a plain yes or no, so a change within the session does not draw the sections again.
  const isSignedIn = sessionStore(({ session }) => session !== undefined);
  // All the rest stands beneath them.
  if (!breaks || !listReady) return null;
  return (
    <>
      {(hasList || isSignedIn) && <HomeYourList />}
      {breaks.length > 0 && <RecentlyOnAir breaks={breaks} />}
      <YourHosts lineup={lineup} />
      {station && <OnTheShow station={station} lead={lineup[0]} />}
      <HomeMusic />
    </>
  );
}

const More = ({ to, children }: { to: string; children: string }) => (
  <Button variant="ghost" size="sm" onClick={() => navigate(to)}>
    {children}
  </Button>
);

/**
 * A break keeps only the id of its station. If no station has that id any more, the card gets
 * undefined for it, though the link still carries the id.
 */
function RecentlyOnAir({ breaks }: { breaks: readonly BreakRecord[] }) {
  const hosts = hostsStore((state) => state.hosts);
  const stations = stationsStore((state) => state.stations);
  return (
    <section>
      <SectionHeader
        title="Recently on air"
        subtitle="What your hosts just said."
        action={<More to="/on-air">History</More>}
      />
      <div className="qn-home__breaks">
        {breaks.map((brk) => (
          <BreakCard
            key={brk.id}
            brk={brk}
            hosts={hosts}
            station={stations.find(({ id }) => id === brk.stationId)}
            compact
            onOpen={() => navigate(`/on-air?station=${brk.stationId}`)}
          />
        ))}
      </div>
    </section>
  );
}

function YourHosts({ lineup }: Pick<HomeSectionsProps, 'lineup'>) {
  const hosts = hostsStore((state) => state.hosts);
  // Compares the host objects themselves and not their ids, so the lineup has to come from the
  // same store list; copies would appear twice.
  const others = hosts.filter((host) => !lineup.includes(host));
  // The lineup goes first and the others fill up to six: two hosts of the station leave room for
  // four more. With no station the lineup is empty and no tile is marked as lead.
  return (
    <section>
      <SectionHeader
        title="Your hosts"
        subtitle="They read the room, the weather and your day."
        action={<More to="/hosts">Show all</More>}
      />
      <div className="qn-home__hosts">
        {[...lineup, ...others].slice(0, shownHosts).map((host) => (
          <HostTile key={host.id} host={host} leads={host === lineup[0]} />
        ))}
      </div>
    </section>
  );
}

/**
 * Follows the order of segmentList and shows just the segments switched on for this station.
 * Without a lead the subtitle speaks of "your hosts".
 */
function OnTheShow({ station: { id, segments }, lead }: { station: Station; lead?: Host }) {
  return (
    <section>
      <SectionHeader
        title="On the show"
        subtitle={`What ${lead?.name ?? 'your hosts'} can bring up between songs.`}
        action={<More to={`/stations/${id}`}>Edit</More>}
      />
      <div className="qn-home__topics">
        {segmentList
          .filter(({ key }) => segments[key])
          .map(({ key, label, icon }) => (
            <Chip key={key} icon={icon} onClick={() => navigate(`/stations/${id}`)}>
              {label}
            </Chip>
          ))}
      </div>
    </section>
  );
}
