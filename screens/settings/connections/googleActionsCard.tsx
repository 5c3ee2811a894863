/*
 * Draws a switch for each thing the hosts may change at Google. Two facts decide how a row looks:
 * whether the listener has switched it on here, and whether Google has granted the permission.
 * Switching on without the permission goes by way of Google; otherwise only the setting changes. A
 * row that is on but lacks the permission offers to reconnect, and the tasks row, once on and
 * granted, also lets the listener choose which lists are read.
 */
import {
  Button,
  Chip,
  errorText,
  Link,
  Row,
  runAction,
  Toggle,
  toast,
  useAsync,
} from '@/components';
import { getActionsStatus, googleTasksCached } from '@/core/agent';
import type { ConnectionSettings } from '@/core/db';
import { settingsStore } from '@/stores';
import { switchConnections } from '../changeConnections';
import {
  askToWrite,
  type GoogleWrite,
  googleRevokeHint,
  googleWriteRows,
  switchWrite,
} from './googleRights';

/** What the hosts may change at Google. */
export function GoogleActionsCard({ scopes }: { scopes: readonly string[] }) {
  const connections = settingsStore(({ settings }) => settings.connections);
  const { actions } = connections;
  // The scopes are joined to one text because the parent can pass a new array on each draw; the
  // same scopes then do not ask the server again.
  const { data: status } = useAsync(() => getActionsStatus(true), [scopes.join()]);
  return (
    <section className="qn-rights">
      <h4>What your hosts may change in Google</h4>
      {googleWriteRows.map((row) => {
        // Either source is enough, since the session can lag behind the server. Until the server
        // answers, only the session's scopes count.
        const granted = scopes.includes(row.scope) || status?.[row.flag] === true;
        // A setting that was never stored counts as off.
        const isOn = actions?.[row.kind] === true;
        return (
          <div key={row.kind} className="qn-rights__one">
            <Row
              className="qn-right"
              leading={row.icon}
              title={row.label}
              subtitle={rightText(row, isOn, granted)}
              trailing={
                <Toggle
                  aria-label={row.label}
                  checked={isOn}
                  onChange={(on) => change(row, on, granted)}
                />
              }
            />
            {/* A server that hasn't answered has not said no. */}
            {isOn && !granted && status && (
              <Button
                size="sm"
                aria-label={`Reconnect Google to allow this: ${row.label}`}
                onClick={() => runAction(() => askToWrite(row))}
              >
                Reconnect Google to allow this
              </Button>
            )}
            {row.kind === 'tasks' && isOn && granted && (
              <TaskListChooser connections={connections} />
            )}
          </div>
        );
      })}
      <p>
        Nothing changes in Google until you say yes or tap Yes. Your hosts never send or delete
        mail, pay or invite anyone.
        {(actions?.calendar || actions?.tasks) && (
          <>
            {' '}
            <Link className="qn-text-link" to="/list?view=done">
              See what they did
            </Link>
          </>
        )}
      </p>
    </section>
  );
}

/**
 * The setting goes first: a row that is on shows `textOn` even without the permission, and the
 * button below it tells the rest. A row that is off says either that the permission is still there
 * or that Google will be asked.
 */
function rightText({ textOn, textOff }: GoogleWrite, isOn: boolean, granted: boolean): string {
  if (isOn) return textOn;
  return granted ? `Off, so your hosts will not. ${googleRevokeHint}` : textOff;
}

/**
 * Takes `granted` as it was when the row was drawn.
 */
const change = (row: GoogleWrite, on: boolean, granted: boolean) =>
  runAction(async () => {
    // `askToWrite` switches the row on itself once Google has agreed, so nothing may follow here.
    if (on && !granted) return askToWrite(row);
    await switchWrite(row, on);
    // Switching off changes the setting here and leaves the permission at Google, hence the hint
    // on how to remove that too.
    if (!on) toast({ title: row.stopped, description: googleRevokeHint });
  });

/** Without a choice, all lists are read. */
const pickLists = (taskLists: string[]) =>
  switchConnections(({ actions }) => {
    // Takes the old choice out and keeps the other switches. An empty choice is stored as no
    // `taskLists` at all: tasks on with list “a” picked becomes just tasks on.
    const { taskLists: _, ...others } = actions ?? {};
    return { actions: taskLists.length > 0 ? { ...others, taskLists } : others };
  });

/**
 * Mounted only while tasks are on and granted, so the lists are asked for once each time it
 * appears.
 */
function TaskListChooser({ connections }: { connections: ConnectionSettings }) {
  const { data, error } = useAsync(googleTasksCached, []);
  // Empty stands for all lists. With “a” and “b” picked, tapping “b” leaves “a”; tapping “a” as
  // well leaves none, which selects “All lists” again.
  const picked = connections.actions?.taskLists ?? [];
  return (
    <fieldset className="qn-rights__lists">
      <legend>Task lists to read into Your list</legend>
      {!data && (
        <p role="status">
          {error ? `Could not load your lists: ${errorText(error)}` : 'Loading your lists...'}
        </p>
      )}
      {data?.lists.length === 0 && <p>No task lists yet.</p>}
      {data && data.lists.length > 0 && (
        <>
          <Chip size="sm" selected={picked.length === 0} onClick={() => pickLists([])}>
            All lists
          </Chip>
          {data.lists.map(({ id, title }) => (
            <Chip
              key={id}
              size="sm"
              selected={picked.includes(id)}
              onClick={() =>
                pickLists(
                  picked.includes(id) ? picked.filter((other) => other !== id) : [...picked, id],
                )
              }
            >
              {title}
            </Chip>
          ))}
        </>
      )}
    </fieldset>
  );
}
