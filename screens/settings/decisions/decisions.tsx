/*
 * Lets the listener choose, test, add, edit and remove the connections that decide which host
 * answers a line. The saved ones live in `stored`, read on mount and again after a successful
 * action, while `edited` holds a draft that reaches storage through save. Switching, saving,
 * removing and testing all pass through run, which puts the name of the action in `busy`, shows
 * its outcome in `status` and then frees the page. A row button that finds its own name in `busy`
 * shows progress, and the other row buttons rest.
 */
import { useCallback, useEffect, useRef, useState } from 'react';
import { Button, Card, errorText, Hint, Select, StatusLine, useKeptFocus } from '@/components';
import {
  type DecisionConnection,
  type DecisionConnections,
  decisionConnections,
  decisionKinds,
  hasIncludedModel,
  removeDecisionConnection,
  saveDecisionConnection,
  setActiveDecisionConnection,
} from '@/core/brains';
import { ProviderError } from '@/core/server';
import { sessionStore } from '@/stores';
import { ConnectionEditor } from './connectionEditor';
import { decisionKindLabels, testDecisions } from './decisionTest';
import './decisions.css';

/** Where the keyboard is on the page: each of them comes and goes, or rests during a test. */
const places = '.qn-decisions__row, .qn-decisions-editor, .qn-decisions__add';

/**
 * A connection with no name goes by its model, in the select, the rows and the spoken button
 * labels alike.
 */
const labelOf = ({ name, model }: DecisionConnection) => name || model;

/**
 * An HTTP failure is told by its number: a ProviderError with status 401 gives "Provider returned
 * HTTP 401." plus the advice. One with status 0 has no code to show, so it takes the text of
 * errorText like other errors, and "Request failed." fills in when that text is blank.
 */
function failureText(error: unknown): string {
  if (error instanceof ProviderError && error.status > 0)
    return `Provider returned HTTP ${error.status}. Check the model, URL and key.`;
  return errorText(error) || 'Request failed.';
}

/** The small model that picks which host answers a line, or nobody. */
export function Decisions() {
  const [stored, setStored] = useState<DecisionConnections>();
  // The draft in the editor. While it is undefined, the add button stands in the editor's place.
  const [edited, setEdited] = useState<DecisionConnection>();
  /** What runs: the button that was pressed waits for it, and so keeps the keyboard's place. */
  const [busy, setBusy] = useState<string>();
  const page = useRef<HTMLDivElement>(null);
  useKeptFocus(page, places);
  const [status, setStatus] = useState<{ text: string; failed?: boolean }>();
  // Subscribing to the session renders the page again at sign-in and sign-out, which also works
  // out `included` anew. Without a session the included option and its test are disabled, whatever
  // hasIncludedModel answers.
  const signedIn = sessionStore(({ session }) => session !== undefined);
  const included = signedIn && hasIncludedModel();

  // Handles its own failure and so does not reject: run can await it without taking a failed read
  // for a failed action. After a failed first read `stored` stays undefined, so the select and
  // rows are absent, but a connection can still be added. A later failure leaves the last list on
  // the page.
  const read = useCallback(
    () =>
      decisionConnections().then(setStored, () =>
        setStatus({ text: 'Could not read saved decision models.', failed: true }),
      ),
    [],
  );
  useEffect(() => void read(), [read]);

  // The action returns the text to show on success and throws to report a failure. `what` must
  // match the name that the pressed control compares with `busy`, or that control would rest
  // instead of showing progress.
  const run = async (what: string, action: () => Promise<string>) => {
    setBusy(what);
    setStatus(undefined);
    try {
      setStatus({ text: await action() });
      // Reading again brings the rows and the selected value in line with storage. If it fails,
      // its error text replaces the success text set just before.
      await read();
    } catch (error) {
      setStatus({ text: failureText(error), failed: true });
    } finally {
      // Runs after success and failure alike; otherwise one failed action would leave the page
      // disabled.
      setBusy(undefined);
    }
  };
  const choose = (id: string) =>
    run('choose', async () => {
      await setActiveDecisionConnection(id);
      return 'Decision model switched.';
    });
  const remove = (id: string) =>
    run(`remove ${id}`, async () => {
      await removeDecisionConnection(id);
      // An open draft is dropped as well, whichever connection it belongs to, so the editor cannot
      // go on holding the one just removed.
      setEdited(undefined);
      return 'Connection removed.';
    });
  const save = (connection: DecisionConnection) =>
    run('save', async () => {
      await saveDecisionConnection(connection);
      // Comes after the await, so a save that fails keeps the draft open with what was typed.
      setEdited(undefined);
      return 'Saved and selected.';
    });
  // Takes the connection as it is given, so a draft can be tested before it is saved. The editor
  // uses the name 'test', while a row passes its own id so that its button alone shows progress.
  const test = (connection: DecisionConnection, what = 'test') =>
    run(what, () => testDecisions(connection));
  // True while something else runs. With `busy` at 'remove a1', the Test button of a1 rests
  // because its name is 'a1', while its Remove button matches and keeps loading.
  const isResting = (what: string) => busy !== undefined && busy !== what;

  return (
    <div className="qn-decisions" ref={page} tabIndex={-1}>
      <p className="qn-decisions__about">
        Choose who responds to public on-air dialogue. Hosts still write their own words. Explicit
        handoffs do not need a model.
      </p>
      {!stored && !status && <div className="qn-decisions__room" />}
      {stored && (
        <Select
          label="Active decision model"
          disabled={isResting('choose')}
          value={stored.active}
          options={[
            { value: 'off', label: decisionKindLabels.off },
            { value: 'included', label: decisionKindLabels.included, disabled: !included },
            ...stored.profiles.map((saved) => ({ value: saved.id, label: labelOf(saved) })),
          ]}
          onChange={(id) => void choose(id)}
        />
      )}
      {stored?.active === 'included' && (
        <Button
          loading={busy === 'included'}
          disabled={isResting('included') || !included}
          onClick={() =>
            void test({ id: 'included', kind: 'included', ...decisionKinds.included }, 'included')
          }
        >
          Test bundled Yat
        </Button>
      )}
      {stored?.profiles.map((saved) => (
        <div key={saved.id} className="qn-decisions__row">
          <p>
            <b>{labelOf(saved)}</b> · {decisionKindLabels[saved.kind]}
          </p>
          <span>
            <Button
              size="sm"
              variant="ghost"
              aria-label={`Edit ${labelOf(saved)}`}
              disabled={busy !== undefined}
              onClick={() => {
                // The draft is a copy, so the saved entry in `stored` is a separate object and
                // Cancel has nothing to undo.
                setEdited({ ...saved });
                setStatus(undefined);
              }}
            >
              Edit
            </Button>
            <Button
              size="sm"
              variant="ghost"
              aria-label={`Test ${labelOf(saved)}`}
              loading={busy === saved.id}
              disabled={isResting(saved.id)}
              onClick={() => void test(saved, saved.id)}
            >
              Test
            </Button>
            <Button
              size="sm"
              variant="ghost"
              aria-label={`Remove ${labelOf(saved)}`}
              loading={busy === `remove ${saved.id}`}
              disabled={isResting(`remove ${saved.id}`)}
              onClick={() => void remove(saved.id)}
            >
              Remove
            </Button>
          </span>
        </div>
      ))}
      {edited ? (
        <Card>
          <ConnectionEditor
            connection={edited}
            busy={busy}
            onChange={setEdited}
            onTest={() => void test(edited)}
            onSave={() => void save(edited)}
            onCancel={() => setEdited(undefined)}
          />
        </Card>
      ) : (
        <div className="qn-decisions__add">
          <Button
            variant="primary"
            icon="plus"
            disabled={busy !== undefined}
            onClick={() => setEdited({ id: '', kind: 'openai', ...decisionKinds.openai })}
          >
            Add decision model
          </Button>
        </div>
      )}
      <Hint>
        Custom connections run from this device. Keys stay on it. Tests send a short fictional
        exchange. If a decision is unavailable, the station can continue to music.
      </Hint>
      <StatusLine tone={!status ? 'muted' : status.failed ? 'error' : 'ok'}>
        {status?.text}
      </StatusLine>
    </div>
  );
}
