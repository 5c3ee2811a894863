/*
 * Shows how an import is getting on and, for a moment afterwards, what came of it. The state is
 * read from importQueue, which announces changes with its 'progress' event. FileImportBanner draws
 * the activity panel while the queue runs, then the outcome until a timer takes it away.
 */
import { useEffect, useState, useSyncExternalStore } from 'react';
import { Button } from '@/components';
import { type ImportState, importQueue } from '@/core/music';
import { DeviceMusicBanner } from '../slots';
import { ImportActivityPanel, ImportBox, percentOf } from './importPanel';

/** How long the outcome stays. */
const outcomeMs = 2500;

/** When the outcome goes, the songs below move up: not while the mouse is about to press one. */
const isMouseOnSongs = (): boolean =>
  matchMedia('(hover: hover)').matches && document.querySelector('.qn-import ~ :hover') !== null;

export const ImportBanners = () => (
  <>
    <DeviceMusicBanner />
    <FileImportBanner />
  </>
);

/**
 * React compares the state by identity after each event, so the queue must put a new object in
 * place for a change to show. `on` must return the function that unsubscribes.
 */
const useImportState = (): ImportState =>
  useSyncExternalStore(
    (changed) => importQueue.on('progress', changed),
    () => importQueue.state,
  );

function FileImportBanner() {
  const state = useImportState();
  const { running, activity } = state;
  const [shown, setShown] = useState(running);
  // `shown` outlasts `running`, which leaves room for the outcome. An import that had ended before
  // this component was mounted is not shown.
  if (running && !shown) setShown(true);
  useEffect(() => {
    if (running || !shown) return;
    // An interval, since the answer may be to wait: with the mouse on the songs at 2.5 s the
    // outcome stays, and it goes at 5 s if the mouse has left. Hiding it or starting a new import
    // clears the interval.
    const hiding = setInterval(() => setShown(isMouseOnSongs()), outcomeMs);
    return () => clearInterval(hiding);
  }, [running, shown]);

  if (!shown) return null;
  if (!running) return <ImportOutcome {...state} />;
  return (
    activity && (
      <ImportActivityPanel
        compact
        activity={activity}
        actions={
          <Button
            size="sm"
            icon="stop"
            disabled={activity.stopping}
            onClick={() => importQueue.stop()}
          >
            {activity.stopping ? 'Stopping…' : 'Stop'}
          </Button>
        }
      />
    )
  );
}

function ImportOutcome({ added, duplicates, failed, done, total, stopped }: ImportState) {
  // A count of 0 stays 0 here and is filtered out below: 2 duplicates and no failures read "2
  // already here".
  const rest = [duplicates && `${duplicates} already here`, failed && `${failed} unreadable`];
  return (
    <ImportBox
      title={`${stopped ? 'Stopped: added' : 'Added'} ${added} song${added === 1 ? '' : 's'}`}
      text={rest.filter(Boolean).join(' · ') || 'All done'}
      percent={total ? percentOf(done, total) : 100}
    />
  );
}
