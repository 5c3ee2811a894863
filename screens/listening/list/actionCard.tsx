/*
 * Shows one proposed action as a question card and follows it through answer, work, result and
 * undo. A hook holds the freshest copy of the action. Change events and the replies to the card's
 * own requests feed it, and a timer asks for news while the work runs. The card derives a few
 * flags from that copy and the clock, and these pick the wording, the buttons and whether the
 * result part is drawn. Its own requests go through one runner that keeps the busy state and the
 * error text.
 */
import { useEffect, useState } from 'react';
import { Button, errorText, type IconName, useAsync, useNow } from '@/components';
import {
  actionEvents,
  calendarZoneNote,
  cancelAction,
  confirmActionByTap,
  doneLine,
  failedLine,
  followAction,
  googleTimeZone,
  undoAction,
} from '@/core/agent';
import { openLink } from '@/core/platform';
import type { ServerAction, ServerActionStatus, ServerActionType } from '@/core/radio';
import { minuteMs } from '@/core/text';
import { actionLink, actionLinkLabel, canUndoAction, countdownText } from './actionTexts';
import { commaDashes } from './itemTexts';
import { Outcome, QuestionCard } from './questionCard';

/**
 * The Record type makes a missing icon a type error here. The card still falls back to 'check',
 * for a type that is not in this table at run time.
 */
const typeIcons: Record<ServerActionType, IconName> = {
  'calendar.add': 'calendar',
  'calendar.update': 'calendar',
  'calendar.delete': 'calendar',
  'invite.respond': 'mail',
  'task.add': 'list-checks',
  'task.edit': 'edit',
  'task.complete': 'circle-check',
  'task.delete': 'trash',
  'task.move': 'list-checks',
  'notion.add': 'note',
};

const followMs = 4_000;
/** By then Google or Notion has answered, or nobody will tell. */
const longestMs = 2 * minuteMs;

/** What an action has come to. It never goes back, in whatever order the news of it arrive. */
const steps: Record<ServerActionStatus, number> = {
  proposed: 0,
  confirmed: 1,
  executing: 2,
  done: 3,
  failed: 3,
  cancelled: 3,
  expired: 3,
  undone: 4,
  undo_failed: 4,
};
/**
 * Equal steps let the news in, so fresh fields arrive even when the status is the same. With
 * 'done' known (3), late news of 'executing' (2) is dropped, while 'undone' (4) gets through. News
 * of another action is ignored, which lets the caller pass on each event unfiltered.
 */
const newer = (known: ServerAction, news: ServerAction) =>
  known.id === news.id && steps[news.status] >= steps[known.status] ? news : known;

const isWorking = ({ status }: ServerAction) => status === 'confirmed' || status === 'executing';

/** An action as it stands now, whoever answers it. */
function useLiveAction(given: ServerAction): [ServerAction, (news: ServerAction) => void] {
  const [action, setAction] = useState(given);
  const note = (news: ServerAction) => setAction((known) => newer(known, news));
  // useState reads `given` on the first render only, so a card that is handed another action has
  // to switch here. React then renders again at once, before the old action is painted. A new
  // object with the same id is not taken over; its changes come through events and `note`.
  if (action.id !== given.id) setAction(given);
  // The updater form gets the current state, so the empty dependency list leaves no stale action
  // behind. What `on` returns is the effect's cleanup.
  useEffect(
    () => actionEvents.on('change', ({ action: news }) => setAction((known) => newer(known, news))),
    [],
  );
  // Another device may carry it out, and tells nobody here.
  const { id } = action;
  const works = isWorking(action);
  // Depends on the boolean and not on the action, so going from 'confirmed' to 'executing' does
  // not restart the timer. It stops once the status is no longer a working one, or when the card
  // goes away.
  useEffect(() => {
    if (!works) return;
    // The reply is not used here: news reaches the card through the change event. A failed attempt
    // is swallowed, because the next tick asks again.
    const following = setInterval(() => void followAction(id).catch(() => {}), followMs);
    return () => clearInterval(following);
  }, [id, works]);
  return [action, note];
}

interface ActionCardProps {
  action: ServerAction;
  /** Lets the listener put it away once it is over. */
  onDismiss?(): void;
  className?: string;
}

/** A change in another account that the hosts have proposed, until it is done, and undone. */
export function ActionCard({ action: given, onDismiss, className }: ActionCardProps) {
  const [action, note] = useLiveAction(given);
  // Which request is on its way. 'yes' also hides a lapse, 'no' marks that answer as busy, and
  // 'undo' leaves the result and its buttons in place.
  const [busy, setBusy] = useState<'yes' | 'no' | 'undo'>();
  const [problem, setProblem] = useState('');
  // The countdown needs a tick each second. Once the question is answered, minutes are enough for
  // the undo window and for noticing that the work takes too long.
  const now = useNow(action.status === 'proposed' ? 1000 : minuteMs);
  const { id, type, payload, level, others, expiresAt } = action;
  const isEvent = type === 'calendar.add';
  const zone = useAsync(async () => (isEvent ? googleTimeZone() : undefined), [isEvent]).data;

  const leftMs = expiresAt - now;
  // The clock here can pass expiresAt before the status says 'expired', so the card judges it
  // itself. While a Yes is under way the question does not count as lapsed: with leftMs at -200
  // and busy 'yes' it still shows "Working on it" until the reply settles it.
  const hasLapsed = action.status === 'proposed' && leftMs <= 0 && busy !== 'yes';
  const isAsked = action.status === 'proposed' && !hasLapsed;
  // An action without confirmedAt is measured from its creation, so that the wait ends for it too.
  const isLost = isWorking(action) && now - (action.confirmedAt ?? action.createdAt) > longestMs;
  const works = busy === 'yes' || (isWorking(action) && !isLost);
  // True for lost work as well. An action still 'executing' three minutes after confirmedAt is
  // neither asked nor working, so the card shows a result and can be closed.
  const isOver = !isAsked && !works;
  const zoneNote = isEvent && calendarZoneNote(payload, zone);

  const run = async (
    what: 'yes' | 'no' | 'undo',
    request: () => Promise<ServerAction | undefined>,
    failed: string,
  ) => {
    setBusy(what);
    setProblem('');
    try {
      const news = await request();
      // Goes through `newer`, so a slow reply can't take back a state that an event has already
      // brought. A request may also resolve without an action; then the card shows a line of text
      // and keeps its status.
      if (news) note(news);
      else setProblem(failedLine().replace('You can tap the card', 'Tap Yes again'));
    } catch (error) {
      // Errors end here as text on the card, which is why the callers can drop the promise with
      // `void`.
      setProblem(`${failed}: ${commaDashes(errorText(error))}`);
    } finally {
      setBusy(undefined);
    }
  };
  const answer = (yes: boolean) =>
    yes
      ? run('yes', () => confirmActionByTap(action), 'Nothing was done')
      : run('no', () => cancelAction(action), 'Nothing was done');

  // In both of these statuses the change still stands in the other account, so there is a page
  // worth opening.
  const link = /^(?:done|undo_failed)$/.test(action.status) ? actionLink(action) : undefined;
  const canUndo = canUndoAction(action, now);
  return (
    <QuestionCard
      className={className}
      label="The hosts want to check with you"
      id={id}
      icon={typeIcons[type] ?? 'check'}
      eyebrow={isAsked ? 'Should I go ahead?' : works ? 'Working on it' : 'You asked your hosts'}
      summary={commaDashes(action.summary)}
      seenBy={level === 3 ? 'others' : 'you'}
      seenByText={level === 3 ? 'Others will see this' : 'Only you will see this'}
      notes={
        <>
          {zoneNote && <p className="qn-question__note">{zoneNote}</p>}
          {level === 3 && others && <p className="qn-question__note">{commaDashes(others)}</p>}
        </>
      }
      waiting={
        isOver ? undefined : (
          <span aria-live="off" role="timer">
            {works ? 'One moment...' : `Expires in ${countdownText(leftMs)}`}
          </span>
        )
      }
      busy={works ? 'yes' : busy === 'no' ? 'no' : undefined}
      onAnswer={(yes) => void answer(yes)}
    >
      {isOver && <Result action={action} hasLapsed={hasLapsed} zone={zone} />}
      {problem && <Outcome tone="danger">{problem}</Outcome>}
      {isOver && (link || canUndo || onDismiss) && (
        <div className="qn-question__buttons">
          {link && (
            <Button
              variant="ghost"
              size="sm"
              iconRight="external-link"
              onClick={() => void openLink(link)}
            >
              {actionLinkLabel(action)}
            </Button>
          )}
          {canUndo && (
            <Button
              size="sm"
              icon="rotate-ccw"
              loading={busy === 'undo'}
              onClick={() => void run('undo', () => undoAction(id), 'Could not undo')}
            >
              Undo
            </Button>
          )}
          {onDismiss && (
            <Button variant="ghost" size="sm" disabled={busy === 'undo'} onClick={onDismiss}>
              Close
            </Button>
          )}
        </div>
      )}
    </QuestionCard>
  );
}

interface ResultProps {
  action: ServerAction;
  /**
   * Set while the status still says 'proposed' but the time to answer has passed.
   */
  hasLapsed: boolean;
  zone?: string;
}

function Result({ action, hasLapsed, zone }: ResultProps) {
  // `||` and not `??`, so that an empty message gets the fallback too.
  const reason = commaDashes(action.error?.message ?? '') || 'try again later';
  // The lapse goes before the status, which would otherwise be 'proposed' and end in the default
  // branch.
  switch (hasLapsed ? 'expired' : action.status) {
    case 'done':
      return <Outcome tone="ok">{commaDashes(doneLine(action, zone))}</Outcome>;
    case 'failed':
      return <Outcome tone="danger">{commaDashes(failedLine(action))}</Outcome>;
    case 'undo_failed':
      return <Outcome tone="danger">It is done, but undo did not work: {reason}</Outcome>;
    case 'cancelled':
      return <Outcome>Okay, nothing changed.</Outcome>;
    case 'expired':
      return (
        <Outcome>
          This question timed out, so nothing changed. Ask your hosts again any time.
        </Outcome>
      );
    case 'undone':
      return <Outcome>Undone. It is back the way it was.</Outcome>;
    // Reached by 'confirmed' and 'executing' once they have run past longestMs. The action may
    // still finish, so the text promises no outcome.
    default:
      return (
        <Outcome>
          This takes longer than it should. "Done for you" on Your list will tell how it ended.
        </Outcome>
      );
  }
}
