/*
 * Shows the listener's list under one tab and what the hosts did under the other. The tab and the
 * filter are read from the address and changed by navigating, while the add form and the settings
 * sheet are local state. Items flow from the list store through the filter and the grouping into
 * rows, which are drawn in batches so that a long list doesn't hold up the page. A pending
 * question from the hosts stands above both tabs.
 */
import { Suspense, startTransition, useDeferredValue, useEffect, useRef, useState } from 'react';
import {
  Button,
  EmptyState,
  Hint,
  IconButton,
  lazyScreen,
  navigate,
  Page,
  type ScreenProps,
  Skeleton,
  Tabs,
  TextButton,
  useKeptFocus,
  useNow,
} from '@/components';
import type { ListItem } from '@/core/db';
import { settingsStore, usePendingAction, yourListStore } from '@/stores';
import { AddItemForm } from './addItemForm';
import {
  filterListItems,
  groupListItems,
  type ListFilter,
  listFilters,
  shownListItems,
} from './listFilters';
import { ListItemRow } from './listItemRow';
import { ListSettingsSheet } from './listSettingsSheet';
import { PendingCard } from './pendingCard';
import './yourList.css';

/**
 * Loaded on its own, so the plain list doesn't wait for it; the Suspense around it shows a
 * skeleton meanwhile.
 */
const { screen: DoneForYou } = lazyScreen(() => import('./doneForYou'), 'DoneForYou');

/**
 * One title for each filter but 'all', which Empty handles itself with a longer text and a button.
 * The Record type makes a new filter without a title fail to compile.
 */
const emptyTitles: Record<Exclude<ListFilter, 'all'>, string> = {
  todo: 'No to-dos right now.',
  waiting: 'Nobody owes you anything right now.',
  deadline: 'No deadlines coming up.',
  bill: 'No bills to pay right now.',
  invite: 'No invitations waiting for an answer.',
  done: 'Things you tick off this week show up here.',
};

export function YourList({ query }: ScreenProps) {
  // The address can hold anything, so a missing or unknown filter becomes 'all', and the code
  // below only meets values from listFilters.
  const filter = listFilters.find(({ value }) => value === query.filter)?.value ?? 'all';
  const [isAdding, setAdding] = useState(false);
  const [isSetting, setSetting] = useState(false);
  // As in the settings sheet, a missing flag counts as on. Being off only brings up the hint; the
  // items already there are still listed.
  const isOff = settingsStore(({ settings }) => settings.connections.tracker?.enabled === false);
  const [action, dismiss] = usePendingAction();
  // Counted with 'all' whatever filter is chosen, so the number on the tab stays the same while
  // the listener moves between filters.
  const count = yourListStore(({ items }) => filterListItems(items, 'all').length);
  // Any other view, or none, shows the list. Changing tabs leaves the filter out of the address,
  // so coming back starts at 'all'.
  const isDone = query.view === 'done';
  const page = useRef<HTMLDivElement>(null);
  const addButton = useRef<HTMLButtonElement>(null);
  // The page element has tabIndex -1, so it can hold focus from code without becoming a stop for
  // the Tab key.
  useKeptFocus(page, '.qn-question, .qn-tabs');
  const form = useRef<HTMLFormElement>(null);
  // One button opens the form and later sends it. On the first press the form isn't mounted, so
  // form.current is null and the two calls below do nothing. On the next press the form is there
  // and gets submitted.
  const add = () => {
    setAdding(true);
    // Who has written something means that.
    form.current?.querySelector('input')?.focus();
    // Unlike submit(), requestSubmit() runs the field validation and fires the submit event, so a
    // handler on the form gets its turn.
    form.current?.requestSubmit();
  };
  return (
    <Page
      title="Your list"
      subtitle={
        isDone
          ? 'What your hosts did after you said yes. Undo works for a week.'
          : 'What your hosts keep track of for you. Only you and your hosts see it.'
      }
      width="narrow"
      actions={
        <>
          <IconButton icon="settings" label="Your list settings" onClick={() => setSetting(true)} />
          {!isDone && (
            <Button
              ref={addButton}
              variant={isAdding ? 'secondary' : 'primary'}
              icon="plus"
              onClick={add}
            >
              Add
            </Button>
          )}
        </>
      }
    >
      <div className="qn-your-list" ref={page} tabIndex={-1}>
        <PendingCard action={action} onDismiss={dismiss} />
        <Tabs
          variant="segmented"
          label="Your list or what your hosts did"
          items={[
            { value: 'list', label: count ? `Your list (${count})` : 'Your list' },
            { value: 'done', label: 'Done for you' },
          ]}
          value={isDone ? 'done' : 'list'}
          onChange={(view) =>
            navigate(view === 'done' ? '/list?view=done' : '/list', { replace: true })
          }
        />
        {isDone ? (
          <Suspense fallback={<Skeleton height={180} radius="var(--radius-lg)" />}>
            <DoneForYou />
          </Suspense>
        ) : (
          <>
            {isOff && (
              <Hint>
                Your list is off, so your hosts are not adding anything new.{' '}
                <TextButton onClick={() => setSetting(true)}>Turn it on</TextButton>
              </Hint>
            )}
            <Tabs
              label="Show"
              items={listFilters}
              value={filter}
              onChange={(value) =>
                navigate(value === 'all' ? '/list' : `/list?filter=${value}`, { replace: true })
              }
            />
            {isAdding && (
              <AddItemForm
                ref={form}
                onDone={() => {
                  setAdding(false);
                  // Focus would be lost along with the form, so it goes back to the button that
                  // opened it, without scrolling the page there.
                  addButton.current?.focus({ preventScroll: true });
                }}
              />
            )}
            <Groups
              key={filter}
              filter={filter}
              onAdd={isAdding ? undefined : () => setAdding(true)}
            />
          </>
        )}
      </div>
      <ListSettingsSheet open={isSetting} onClose={() => setSetting(false)} />
    </Page>
  );
}

/** More than fill a screen, and no more than are drawn in a moment. */
const rowsAtOnce = 30;

/** Of each group, these are laid out at once; they would jump into place. */
const nearRows = 8;

/** How many rows to draw: the first ones now, the others without holding up the page. */
function useGrowingCount(total: number): number {
  // This is a ceiling, not the number of rows there are: 70 rows take it from 30 to 60 to 90,
  // where it stops. It never shrinks, and it grows again if the total passes it. Groups is keyed
  // by the filter, so another filter starts at 30 again.
  const [count, setCount] = useState(rowsAtOnce);
  useEffect(() => {
    // Each step changes count, which runs the effect again until the total is covered. As a
    // transition, a step gives way to taps and typing.
    if (count < total) startTransition(() => setCount(count + rowsAtOnce));
  }, [count, total]);
  return count;
}

/**
 * Filters, groups and draws the items, handing out one allowance of rows across all the groups.
 */
function Groups({ filter, onAdd }: { filter: ListFilter; onAdd?: () => void }) {
  const { items, ready } = yourListStore();
  // A new minute may change every row, but none of them at once.
  const now = useDeferredValue(useNow());
  const list = useRef<HTMLDivElement>(null);
  useKeptFocus(list, '.qn-item');
  // Filter and grouping get the same deferred time as the rows, so an item can't be grouped by one
  // minute and worded by another.
  const shown = shownListItems(items, filter, now);
  const groups = groupListItems(shown, filter, now);
  // What is left of the allowance in this render. It is set afresh each time, and take lowers it
  // as the groups are drawn.
  let room = useGrowingCount(shown.length);
  // Must be called once per group, in the order shown. With room for 30 and groups of 20 and 25,
  // the first gets 20 rows and the second 10; a group after them gets its heading and no rows yet.
  // The headings count the full group, so their numbers don't climb as rows arrive.
  const take = (group: readonly ListItem[]) => {
    const rows = group.slice(0, room);
    room -= rows.length;
    return rows;
  };
  return (
    <div className="qn-your-list__groups" ref={list} tabIndex={-1}>
      {!ready && <Skeleton height={180} radius="var(--radius-lg)" />}
      {ready && !groups.length && <Empty filter={filter} onAdd={onAdd} />}
      {groups.map(({ title, items }) => (
        <section key={title} aria-label={title}>
          <h2>
            {title} <span>{items.length}</span>
          </h2>
          <ul>
            {take(items).map((item, i) => (
              <ListItemRow key={item.id} item={item} now={now} isFar={i >= nearRows} />
            ))}
          </ul>
        </section>
      ))}
    </div>
  );
}

function Empty({ filter, onAdd }: { filter: ListFilter; onAdd?: () => void }) {
  // Returning here also narrows the type, as emptyTitles has no entry for 'all'. Below, onAdd is
  // undefined while the form is open, which leaves out a second way to open it.
  if (filter !== 'all') return <EmptyState size="compact" title={emptyTitles[filter]} />;
  return (
    <EmptyState
      icon="list-checks"
      title="Nothing on your list"
      description={`Say "remind me to call the dentist tomorrow" on a call-in, or add something yourself. Bills, deadlines and invitations from your mail and calendar show up here too.`}
      actions={
        onAdd && (
          <Button icon="plus" onClick={onAdd}>
            Add something
          </Button>
        )
      }
    />
  );
}
