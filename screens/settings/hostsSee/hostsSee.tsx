import { useEffect, useState } from 'react';
import {
  AccountHint,
  Badge,
  Button,
  Card,
  errorText,
  Link,
  SkeletonText,
  useAsync,
} from '@/components';
import { withinBudget } from '@/core/headsup';
import { useServerReady, useTunedStationId, whenSessionReady } from '@/stores';
import { HeadsUpsCard } from './headsUpsCard';
import { buildHostsSeeReport } from './hostsSeeReport';
import { type Ahead, type NextBreakPreview, previewBreak } from './nextBreak';
import { ResearchCards } from './researchCards';
import { SourceCard } from './sourceCard';
import './hostsSee.css';

const sessionMs = 500;
/** Cards come together, or one would push the others down. Slow sources don't hold them up for longer. */
const togetherMs = 3000;

/** Everything of the listener's day that reaches the hosts, source by source. */
export function HostsSee() {
  const [checks, setChecks] = useState(0);
  const stationId = useTunedStationId();
  const serverReady = useServerReady();
  const {
    data: report,
    error,
    loading,
  } = useAsync(async () => {
    // Right after the start, what needs the account would read as not connected.
    await withinBudget(whenSessionReady(), sessionMs);
    return buildHostsSeeReport({ fresh: checks > 0, stationId });
  }, [checks, stationId, serverReady]);
  // Slow sources hold up the break long enough: the cards don't wait for it as well.
  const { data: ahead } = useAsync<Ahead | undefined>(
    async () => report && (report.station ? previewBreak(report.station, report.at) : {}),
    [report],
  );
  const late = useLate(togetherMs);
  const isReady = late || ahead !== undefined || error !== undefined;
  return (
    <>
      <p className="qn-hosts-see__intro">
        This is everything your hosts get from your day when they talk between songs. They also know{' '}
        <Link to="/settings/about-me">About me</Link>, <Link to="/list">Your list</Link> and{' '}
        <Link to="/settings/memory">what they remember about you</Link>.
      </p>
      <Button
        size="sm"
        icon="refresh"
        className="qn-hosts-see__setup"
        loading={loading && report !== undefined}
        onClick={() => setChecks(checks + 1)}
      >
        Check now
      </Button>
      {error !== undefined && <AccountHint icon="warning">{errorText(error)}</AccountHint>}
      {!ahead && error === undefined && (
        <Card className="qn-hosts-see__next">
          <SkeletonText lines={4} />
        </Card>
      )}
      {ahead?.next && <NextBreak next={ahead.next} />}
      <HeadsUpsCard fresh={checks} />
      <ResearchCards fresh={checks} desk={ahead?.desk} withLog={isReady} />
      {isReady && report?.sources.map((source) => <SourceCard key={source.id} s={source} />)}
    </>
  );
}

/** Whether it has been shown for so long. */
function useLate(ms: number): boolean {
  const [late, setLate] = useState(false);
  useEffect(() => {
    const timer = setTimeout(() => setLate(true), ms);
    return () => clearTimeout(timer);
  }, [ms]);
  return late;
}

const NextBreak = ({ next: { station, rundown, items } }: { next: NextBreakPreview }) => (
  <Card as="section" className="qn-hosts-see__next">
    <header>
      <h3>Next break on {station}</h3>
      {rundown && <Badge tone="warm">Rundown of your day</Badge>}
    </header>
    {items.length > 0 ? (
      <ol>
        {items.map((item, at) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: two may read the same
          <li key={at}>{item}</li>
        ))}
      </ol>
    ) : (
      <p>Just the next song: nothing new from your day right now.</p>
    )}
    <p className="qn-hosts-see__facts">Every break also introduces the next song.</p>
  </Card>
);
