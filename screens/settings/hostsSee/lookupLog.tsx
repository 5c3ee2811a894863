/*
 * Lists what the hosts looked up, with a way to clear it. `useAccountAnswer` supplies the entries
 * and says whether they came from this device, `distinctLookups` merges doubles and sorts, and
 * `aboutLookup` words each row. The list is read again when `fresh` or the server's readiness
 * changes, when the research desk stops running, and after a successful clear.
 */
import { useEffect, useState } from 'react';
import {
  AccountCard,
  Badge,
  Button,
  ConfirmSheet,
  EmptyState,
  errorText,
  type IconName,
  runAction,
} from '@/components';
import { clearLookups, type LookupLogEntry, listLookups, researchDesk } from '@/core/research';
import { useServerReady } from '@/stores';
import { useAccountAnswer } from '../connections/accountAnswer';
import { LogList, LogRow } from '../logRow';
import { aboutLookup, distinctLookups } from './lookupTexts';
import './research.css';

/**
 * Asked for before doubles are merged, so "Show all" can name a smaller number even when this many
 * were read.
 */
const loaded = 100;
const shownAtFirst = 8;

/** What the hosts read, for the listener to check. */
export function LookupLog({ fresh }: { fresh: number }) {
  const serverReady = useServerReady();
  const { data, error, reload } = useAccountAnswer(() => listLookups(loaded), [fresh, serverReady]);
  const [showAll, setShowAll] = useState(false);
  const [clearing, setClearing] = useState(false);
  // What `onChange` returns becomes the effect's cleanup, so the listener is dropped on unmount or
  // when `reload` changes.
  useEffect(
    () =>
      researchDesk.onChange(({ running }) => {
        // The desk also reports when it starts. Only the end of a run is worth a reload.
        if (!running) reload();
      }),
    [reload],
  );
  // Stays undefined until an answer is there, so an empty list shows the empty state and not
  // "Loading...".
  const lookups = data && distinctLookups(data.lookups);
  const hereOnly = data?.from === 'device';

  const clear = async () => {
    // A falsy result leaves the sheet open and the list untouched, so the listener can try again
    // or cancel.
    if (!(await runAction(clearLookups))) return;
    setClearing(false);
    reload();
  };

  return (
    <AccountCard
      id="lookups-log"
      icon="history"
      title="Lookups"
      status={`What your hosts read${hereOnly ? ' on this device' : ''}, newest first`}
    >
      {!lookups && <p className="qn-research__quiet">{error ? errorText(error) : 'Loading...'}</p>}
      {lookups?.length === 0 && (
        <EmptyState
          size="compact"
          title="Nothing looked up yet."
          description="When a host reads something for you, it shows here."
        />
      )}
      {lookups && lookups.length > 0 && (
        <>
          <LogList>
            {lookups.slice(0, showAll ? undefined : shownAtFirst).map((l) => (
              <LookupRow key={`${l.at} ${l.tool} ${l.what}`} l={l} />
            ))}
          </LogList>
          <div className="qn-account-actions">
            {lookups.length > shownAtFirst && (
              <Button size="sm" variant="ghost" onClick={() => setShowAll(!showAll)}>
                {showAll ? 'Show fewer' : `Show all ${lookups.length}`}
              </Button>
            )}
            <Button size="sm" variant="ghost" onClick={() => setClearing(true)}>
              Clear
            </Button>
          </div>
        </>
      )}
      <ConfirmSheet
        open={clearing}
        onClose={() => setClearing(false)}
        title="Clear the Lookups list?"
        description={
          hereOnly
            ? 'This empties the list on this device.'
            : 'This empties the list on every device signed in to your account. What your hosts found out stays.'
        }
        confirmLabel="Clear"
        danger
        onConfirm={clear}
      />
    </AccountCard>
  );
}

/**
 * Matched against the start of the tool name, and the first match wins: a longer name beginning
 * with 'email' still gets the mail icon. Put a more specific start before a shorter one. A tool
 * that matches nothing gets the search icon.
 */
const toolIcons: [start: string, icon: IconName][] = [
  ['calendar', 'calendar'],
  ['email', 'mail'],
  ['notion', 'file-text'],
  ['web_search', 'globe'],
  ['news_article', 'newspaper'],
  ['open_link', 'link'],
  ['weather', 'cloud-sun'],
];

function LookupRow({ l }: { l: LookupLogEntry }) {
  const { title, reason, sub } = aboutLookup(l);
  const icon = toolIcons.find(([start]) => l.tool.startsWith(start))?.[1] ?? 'search';
  return (
    <LogRow
      icon={icon}
      tone={l.ok ? undefined : 'danger'}
      title={title}
      lines={[reason, sub]}
      trailing={!l.ok && <Badge tone="danger">Didn’t work</Badge>}
    />
  );
}
