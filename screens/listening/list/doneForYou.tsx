/*
 * Shows what was done in other accounts, with a link and an Undo on the rows where these still
 * apply, or a sign-in message when there is no session. The list is loaded as a whole and loaded
 * again whenever an action changes. The rows keep no copy of their action, so an undo shows up in
 * its row through that reload and not through the reply to the click.
 */
import { useEffect, useRef, useState } from 'react';
import {
  Button,
  EmptyState,
  errorText,
  Hint,
  IconButton,
  Link,
  timeAgo,
  toast,
  useAsync,
  useDesktopLayout,
  useKeptFocus,
  useNow,
} from '@/components';
import { actionEvents, latestActions, undoAction } from '@/core/agent';
import { openLink } from '@/core/platform';
import type { ServerAction } from '@/core/radio';
import { sessionStore } from '@/stores';
import { actionLink, actionLinkLabel, actionStatusText, canUndoAction } from './actionTexts';
import { commaDashes } from './itemTexts';
import './doneForYou.css';

/**
 * There is no paging here: this is the number asked for, and the list ends there.
 */
const rowsShown = 50;

/** What the hosts changed in other accounts, with its way back. */
export function DoneForYou() {
  const isSignedIn = sessionStore(({ session }) => session !== undefined);
  if (isSignedIn) return <Actions />;
  return (
    <>
      <EmptyState
        size="compact"
        title="Sign in to let your hosts do things for you"
        description="With Google connected, they can add to your calendar and use your Google Tasks, always after you say yes."
      />
      <WhatTheyMayDo />
    </>
  );
}

function WhatTheyMayDo() {
  return (
    <Hint>
      Your hosts can only add to your calendar, answer invitations and use your Google Tasks, and
      only after you say yes. Turn that on or off in{' '}
      <Link to="/settings/connections">Settings, Connections</Link>.
    </Hint>
  );
}

function Actions() {
  const { data, error, loading, reload } = useAsync(() => latestActions(rowsShown), []);
  // A failed reload leaves the rows that are there.
  const [known, setKnown] = useState(data);
  // Setting state while rendering makes React start this render over at once. The comparison ends
  // that after one round, and an undefined `data` during a reload never replaces the rows.
  if (data && data !== known) setKnown(data);
  // Listens to changes of any action, since a new one may need a row just as a known one may need
  // a new status.
  useEffect(() => actionEvents.on('change', reload), [reload]);
  const now = useNow();
  const list = useRef<HTMLUListElement>(null);
  // The selector has to match the class that ActionHistoryRow puts on its <li>. Without it, a
  // focused Undo that disappears would leave the keyboard nowhere.
  useKeptFocus(list, '.qn-done__row');
  // Nothing stands below yet: the answer may be of any length and would push it away.
  if (loading && !known) return <EmptyState size="compact" icon="history" title="Loading..." />;
  // Rows go before the error, so a failed reload does not wipe them. The error goes before
  // "Nothing yet", so a failed first load does not pass for an empty history.
  return (
    <>
      {known?.length ? (
        <ul className="qn-done" ref={list}>
          {known.map((action) => (
            <ActionHistoryRow key={action.id} action={action} now={now} />
          ))}
        </ul>
      ) : error ? (
        <EmptyState
          size="compact"
          icon="history"
          title="Could not load this right now"
          description={commaDashes(errorText(error))}
        />
      ) : (
        <EmptyState
          size="compact"
          icon="history"
          title="Nothing yet"
          description="When you say yes to something your hosts offer to do, it shows up here, with Undo."
        />
      )}
      <WhatTheyMayDo />
    </>
  );
}

function ActionHistoryRow({ action, now }: { action: ServerAction; now: number }) {
  // Kept per row, so that only the button that was pressed shows as loading.
  const [undoing, setUndoing] = useState(false);
  const isWide = useDesktopLayout();
  // The time in the row is the first of these that is set: undone, executed, created.
  const { id, status, undoneAt, executedAt, createdAt } = action;
  // Also part of the buttons' aria-labels, because several rows would otherwise offer buttons that
  // read alike.
  const summary = commaDashes(action.summary);
  const { text, tone } = actionStatusText(action);
  // After an undo the page is back as it was or gone, so it is not offered. An action whose undo
  // failed keeps its link.
  const link = status === 'undone' ? undefined : actionLink(action);

  const undo = async () => {
    setUndoing(true);
    try {
      const undone = await undoAction(id);
      const reason = commaDashes(undone.error?.message ?? '') || 'try again later';
      // A request that resolves has not necessarily undone anything, so the status decides which
      // message appears. The catch below is for a request that failed altogether.
      if (undone.status === 'undone') toast('Undone. It is back the way it was.');
      else toast(`Could not undo: ${reason}`);
    } catch (error) {
      toast.error('Could not undo', commaDashes(errorText(error)));
    } finally {
      // Makes the button usable again after a failure. After a success it disappears once the
      // reloaded action is no longer 'done'.
      setUndoing(false);
    }
  };
  return (
    <li className="qn-done__row">
      <div className="qn-done__text">
        <p>{summary}</p>
        <small>
          <span className={`qn-done__status--${tone}`}>{text}</span> ·{' '}
          {timeAgo(undoneAt ?? executedAt ?? createdAt, now)}
        </small>
      </div>
      {link &&
        (isWide ? (
          <Button
            variant="ghost"
            size="sm"
            iconRight="external-link"
            aria-label={`${actionLinkLabel(action)}: ${summary}`}
            onClick={() => void openLink(link)}
          >
            Open
          </Button>
        ) : (
          <IconButton
            icon="external-link"
            size="sm"
            label={actionLinkLabel(action)}
            aria-label={`${actionLinkLabel(action)}: ${summary}`}
            onClick={() => void openLink(link)}
          />
        ))}
      {canUndoAction(action, now) && (
        <Button
          size="sm"
          loading={undoing}
          aria-label={`Undo: ${summary}`}
          onClick={() => void undo()}
        >
          Undo
        </Button>
      )}
    </li>
  );
}
