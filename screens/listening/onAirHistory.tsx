/*
 * Lists past breaks by day, for one station or for all of them, and can clear what the choice
 * covers. The station comes from the address, and the tabs change it by replacing the current
 * entry, so Back leaves the page instead of stepping through stations. OnAirHistory picks the
 * station and gets the breaks; Breaks waits for the stores and draws the days.
 */
import { useDeferredValue } from 'react';
import {
  Button,
  EmptyState,
  navigate,
  Page,
  runAction,
  type ScreenProps,
  SectionHeader,
  Skeleton,
  Tabs,
} from '@/components';
import type { BreakRecord, Station } from '@/core/db';
import { breaksByDay, clearBreaks } from '@/core/radio';
import { hostsStore, stationsStore } from '@/stores';
import { BreakCard } from './breakCard';
import { useBreaks } from './breaks';
import './onAirHistory.css';

/**
 * The most that is asked for at a time, which bounds how much Breaks ever has to draw.
 */
const shownBreaks = 150;
/** More than fill a screen. */
const firstBreaks = 8;

export function OnAirHistory({ query }: ScreenProps) {
  const { stations, ready } = stationsStore();
  const station = stations.find(({ id }) => id === query.station);
  // Until the stations are loaded none can be found, and an undefined id would ask for every
  // station, so the id from the address is used as it is. Once they are loaded, an unknown id
  // falls back to all stations.
  const breaks = useBreaks(shownBreaks, ready ? station?.id : query.station);

  const clear = () =>
    runAction(async () => {
      const what = station ? `the history of ${station.name}` : 'the whole on-air history';
      // The question and the call depend on the same station, so what is confirmed is what gets
      // cleared; without a station the id is undefined and the whole history goes.
      if (confirm(`Clear ${what}?`)) await clearBreaks(station?.id);
    });

  return (
    <Page
      title="On-air history"
      subtitle="Everything your hosts said between songs. Play a break again or clear it."
      tint={station?.color}
      width="narrow"
      actions={
        breaks?.length ? (
          <Button variant="ghost" icon="trash" onClick={clear}>
            Clear
          </Button>
        ) : undefined
      }
    >
      {stations.length > 1 && (
        <Tabs
          className="qn-history__stations"
          label="Station"
          items={[
            { value: '', label: 'All stations' },
            ...stations.map(({ id, name }) => ({ value: id, label: name })),
          ]}
          value={station?.id ?? ''}
          onChange={(id) => navigate(id ? `/on-air?station=${id}` : '/on-air', { replace: true })}
        />
      )}
      <Breaks breaks={ready ? breaks : undefined} stations={stations} filtered={Boolean(station)} />
    </Page>
  );
}

interface BreaksProps {
  breaks: readonly BreakRecord[] | undefined;
  stations: readonly Station[];
  /** They are all of one station. */
  filtered: boolean;
}

/**
 * When the breaks arrive, the deferred value is still undefined for one render, so the first 8 are
 * drawn, and then the full list follows in the background. On later changes the old list stays
 * until the new one is ready.
 */
function Breaks({ breaks: latest, stations, filtered }: BreaksProps) {
  const { hosts, ready } = hostsStore();
  // A phone takes seconds to draw them all: the rest comes without holding up the page.
  const breaks = useDeferredValue(latest) ?? latest?.slice(0, firstBreaks);
  // Undefined means still loading, while an empty array means there is nothing to show. The hosts
  // are awaited too, as each card is given them.
  if (!breaks || !ready) {
    return (
      <div className="qn-history__day">
        <Skeleton height={120} radius="var(--radius-lg)" />
        <Skeleton height={120} radius="var(--radius-lg)" />
      </div>
    );
  }
  if (breaks.length === 0) {
    return (
      <EmptyState
        icon="history"
        title="Nothing on air yet"
        description="Go on air and your hosts' breaks show up here, with the songs around them."
        actions={
          <Button variant="primary" onClick={() => navigate('/')}>
            Go to your station
          </Button>
        }
      />
    );
  }
  // The inner breaks are those of one day. A break whose station is no longer in the store gets
  // undefined for its station.
  return breaksByDay(breaks).map(({ key, label, breaks }) => (
    <section key={key} className="qn-history__day" aria-label={label}>
      <SectionHeader title={label} />
      {breaks.map((brk) => (
        <BreakCard
          key={brk.id}
          brk={brk}
          hosts={hosts}
          station={stations.find(({ id }) => id === brk.stationId)}
          showStation={!filtered && stations.length > 1}
        />
      ))}
    </section>
  ));
}
