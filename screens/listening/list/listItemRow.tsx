/*
 * Draws one item of Your list and carries out what the listener does with it: tick off, reopen,
 * snooze, dismiss, follow its link. Each change is written through the memory functions inside
 * runAction, and the row itself holds no copy of the item, only whether the snooze choices are
 * open. Ticking off and dismissing hand the item as it was to a toast, whose Undo writes it back.
 * The details below the text are a component of their own.
 */
import { memo, useRef, useState } from 'react';
import {
  Badge,
  Button,
  Chip,
  classNames,
  Icon,
  IconButton,
  runAction,
  TextButton,
  toast,
} from '@/components';
import type { ListItem } from '@/core/db';
import {
  dismissListItem,
  isListItemOpen,
  listItemText,
  markListItemDone,
  putListItem,
  reopenListItem,
  snoozeListItem,
  updateListItem,
} from '@/core/memory';
import { openLink } from '@/core/platform';
import { askGoogleTasks } from '@/stores';
import { GoogleTasksMark, SourceIcon } from './icons';
import {
  commaDashes,
  dueText,
  listKindLabels,
  openSourceLabel,
  snoozeChoices,
  whenText,
  whoText,
} from './itemTexts';
import './listItemRow.css';

/** "Undo" brings back what the item was, its snooze and its suggestion among it. */
const undoable = (title: string, before: ListItem, takeBack?: () => void) =>
  toast({
    title,
    description: listItemText(before),
    action: {
      label: 'Undo',
      // takeBack runs before the item is written back. If the write fails, a new toast offers Undo
      // again, this time without takeBack, which has already run.
      onClick: async () => {
        takeBack?.();
        // With a full disk the way back stays open.
        if (!(await runAction(() => putListItem(before)))) undoable(title, before);
      },
    },
  });

const tellOfGoogleTasks = () =>
  toast({
    title: 'Also in Google Tasks?',
    description: 'Tap Yes on the card at the top to mark it complete there too.',
  });

/** The choices stand before the button that opens them, and those of the last row below the window. */
const showChoices = (choices: HTMLElement | null) => {
  // Used as a ref, so React calls this with the element when the choices appear and with null when
  // they go, hence the `?.`. It has to stay outside the component: a new function on each render
  // would be called each time and pull the focus back to the first choice.
  choices?.querySelector('button')?.focus({ preventScroll: true });
  choices?.scrollIntoView({ block: 'nearest' });
};

interface ListItemRowProps {
  item: ListItem;
  now: number;
  /** It is laid out when it comes near the window. */
  isFar: boolean;
}

/**
 * memo skips the drawing while all three props stay the same, so a changed item has to arrive as a
 * new object.
 */
export const ListItemRow = memo(({ item, now, isFar }: ListItemRowProps) => {
  const [choosing, setChoosing] = useState(false);
  // Gives the focus a place to return to when the choices are cancelled.
  const snoozeButton = useRef<HTMLButtonElement>(null);
  const { id, status, flags, suggestDone } = item;
  const what = listItemText(item);
  const isDone = status === 'done';
  // Once the snooze time has passed, the row looks open again and offers Snooze in place of "Bring
  // back", although the status still says 'snoozed'.
  const isSnoozed = status === 'snoozed' && !isListItemOpen(item, now);

  // Works both ways: a finished item is reopened, an open one is marked as done. The circle, the
  // suggestion and "Undo done" all call it.
  const tick = () =>
    runAction(async () => {
      if (isDone) {
        await reopenListItem(id);
        return;
      }
      const done = await markListItemDone(id, 'you');
      // Without a result nothing was ticked off, so there is nothing to offer an Undo for.
      if (!done) return;
      // Hands over `item`, the state before the tick, and not `done`. Only an item linked through
      // gtask raises the Google question, and what askGoogleTasks returns becomes the step that
      // Undo runs first.
      undoable('Ticked off', item, done.gtask && askGoogleTasks(done, tellOfGoogleTasks));
    });
  const dismiss = () =>
    runAction(async () => {
      // The toast waits for the result, so a dismissal that changed nothing offers no Undo.
      if (await dismissListItem(id)) undoable('Removed from Your list', item);
    });
  const snooze = (until: number) =>
    runAction(async () => {
      await snoozeListItem(id, until);
      // Comes after the write, so a failed snooze leaves the choices open for another try.
      setChoosing(false);
      // Reads the clock afresh, because the `now` of the last drawing may lie on the other side of
      // midnight and turn "tomorrow" into the wrong word.
      toast({ title: `Snoozed until ${whenText(until, Date.now())}`, description: what });
    });

  return (
    <li
      className={classNames(
        'qn-item',
        isFar && 'qn-item--far',
        isDone && 'qn-item--done',
        isSnoozed && 'qn-item--snoozed',
      )}
      data-item={id}
    >
      <button
        type="button"
        className="qn-item__tick"
        aria-label={`${isDone ? 'Undo done' : 'Done'}: ${what}`}
        title={isDone ? 'Undo done' : 'Done'}
        onClick={tick}
      >
        <span className="qn-item__circle">
          <Icon name="check" size={14} />
        </span>
      </button>
      <div className="qn-item__text">
        <p className="qn-item__what">{what}</p>
        <ItemMeta item={item} isSnoozed={isSnoozed} now={now} />
        {flags?.careful && (
          <p className="qn-item__careful" role="note">
            <Icon name="shield-alert" size={16} />
            <span>
              <b>Be careful, check it's real.</b>{' '}
              {flags.why
                ? commaDashes(flags.why)
                : 'Do not pay, sign in or share a code from this message until you have checked it another way.'}
            </span>
          </p>
        )}
        {suggestDone && !isDone && (
          <div className="qn-item__suggestion" role="status">
            <span className="qn-item__looks">
              Looks done: {commaDashes(suggestDone.why).replace(/\.$/, '')}. Tick it off?
            </span>
            <Button
              variant="primary"
              size="sm"
              icon="check"
              aria-label={`Tick it off: ${what}`}
              onClick={tick}
            >
              Tick it off
            </Button>
            <Button
              variant="ghost"
              size="sm"
              aria-label={`Not yet: ${what}`}
              onClick={() => runAction(() => updateListItem(id, { suggestDone: undefined }))}
            >
              Not yet
            </Button>
          </div>
        )}
        {choosing && (
          // biome-ignore lint/a11y/useSemanticElements: a fieldset's legend can't hold the place of a label here
          <div className="qn-item__snooze" role="group" aria-label="Snooze until" ref={showChoices}>
            {snoozeChoices(now).map(({ label, until }) => (
              <Chip key={label} size="sm" icon="clock" onClick={() => snooze(until)}>
                {label}
              </Chip>
            ))}
            <Chip
              size="sm"
              onClick={() => {
                setChoosing(false);
                // The chip that has the focus goes away with the choices, so the focus is moved to
                // the clock button that opened them.
                snoozeButton.current?.focus();
              }}
            >
              Cancel
            </Chip>
          </div>
        )}
      </div>
      <div className="qn-item__end">
        {isDone ? (
          <Button
            variant="ghost"
            size="sm"
            icon="rotate-ccw"
            aria-label={`Undo done: ${what}`}
            onClick={tick}
          >
            Undo done
          </Button>
        ) : (
          <>
            {isSnoozed ? (
              <Button
                variant="ghost"
                size="sm"
                aria-label={`Bring back: ${what}`}
                onClick={() => runAction(() => reopenListItem(id))}
              >
                Bring back
              </Button>
            ) : (
              <IconButton
                ref={snoozeButton}
                icon="clock"
                label="Snooze"
                aria-label={`Snooze: ${what}`}
                size="sm"
                active={choosing}
                onClick={() => setChoosing(!choosing)}
              />
            )}
            <IconButton
              icon="close"
              label="Dismiss"
              aria-label={`Dismiss: ${what}`}
              size="sm"
              onClick={dismiss}
            />
          </>
        )}
      </div>
    </li>
  );
});

/**
 * Other values of doneBy, such as 'you', are not listed and read plainly "Done".
 */
const doneWhere: Partial<Record<NonNullable<ListItem['doneBy']>, string>> = {
  google: 'Done in Google Tasks',
  'call-in': 'Done on a call-in',
};

/**
 * Two lines: kind, time and person first, then where the item came from. The Google Tasks label is
 * left out when that is also the source, since the source line already carries the same mark.
 */
function ItemMeta({ item, isSnoozed, now }: { item: ListItem; isSnoozed: boolean; now: number }) {
  // The 0 only satisfies the type for items without a snooze, as snoozedUntil is read for sleeping
  // ones alone.
  const { kind, status, snoozedUntil = 0, doneBy, source, flags, gtask } = item;
  const due = dueText(item, now);
  // One time at most is shown: the end of the snooze, else how it was done, else when it is due.
  const when = isSnoozed
    ? `Snoozed until ${whenText(snoozedUntil, now)}`
    : status === 'done'
      ? ((doneBy && doneWhere[doneBy]) ?? 'Done')
      : due?.text;
  // Marks the text only when it is the due text that is shown. A sleeping item that is overdue
  // reads "Snoozed until ..." and stays unmarked.
  const isOverdue = due?.overdue && when === due.text;
  const who = whoText(item);
  // An item without a link gets an empty string, which fails the http test below, so no button is
  // drawn.
  const { link = '' } = source;
  return (
    <>
      <p className="qn-item__meta">
        <span>{listKindLabels[kind]}</span>
        {when && <span>{isOverdue ? <span className="qn-item__overdue">{when}</span> : when}</span>}
        {who && <span>{who}</span>}
        {gtask && source.type !== 'gtask' && (
          <span title="In Google Tasks">
            <GoogleTasksMark size={14} /> Google Tasks
          </span>
        )}
      </p>
      <p className="qn-item__source">
        <span>
          <SourceIcon source={source} /> {commaDashes(source.label)}
        </span>
        {/^https?:\/\//i.test(link) && (
          <TextButton
            aria-label={`${openSourceLabel(item)}: ${listItemText(item)}`}
            onClick={() => openLink(link)}
          >
            {openSourceLabel(item)}
            <Icon name="external-link" size={12} />
          </TextButton>
        )}
        {flags?.newSender && <Badge tone="warm">New sender</Badge>}
      </p>
    </>
  );
}
