/*
 * Shows the start of Your list on the home screen, below a question that may be waiting for an
 * answer. Items come from the store, are filtered and sorted by the same function as the list's
 * other views, and are then cut to the first few, with a row for the rest. With no open item and
 * no question the section stays mounted but hidden.
 */
import { useRef } from 'react';
import {
  Button,
  Icon,
  navigate,
  Row,
  SectionHeader,
  useKeptFocus,
  useNow,
  useSteadyBelow,
} from '@/components';
import type { ListItem } from '@/core/db';
import { isListItemOpen, listItemText } from '@/core/memory';
import { countNoun } from '@/core/text';
import { settingsStore, usePendingAction, yourListStore } from '@/stores';
import { dueText } from './itemTexts';
import { shownListItems } from './listFilters';
import { PendingCard } from './pendingCard';
import './homeYourList.css';

const shownItems = 3;

/** What comes next on Your list. */
export function HomeYourList() {
  const items = yourListStore((state) => state.items);
  // Only an explicit false turns the list off; a tracker that has no setting yet counts as on. A
  // pending question is shown either way.
  const isOff = settingsStore(({ settings }) => settings.connections.tracker?.enabled === false);
  const now = useNow();
  // The 'all' filter lets snoozed items through, so the second filter takes out those still
  // asleep. An item whose snooze is over stays in.
  const open = isOff
    ? []
    : shownListItems(items, 'all', now).filter((item) => isListItemOpen(item, now));
  const [action, dismiss] = usePendingAction();
  const section = useRef<HTMLElement>(null);
  // Follows the question card and not the item rows. When the card is gone there is no row left to
  // focus, so the section takes the focus itself, which its tabIndex of -1 makes possible.
  useKeptFocus(section, '.qn-question');
  useSteadyBelow(section, { onlyUnderPointer: true });
  // Five open items give three rows and "2 more". With two items this is -1, and the row for the
  // rest is left out.
  const more = open.length - shownItems;
  // Empty it keeps its place, so that a question that comes late is seen to come.
  return (
    <section aria-label="Your list" ref={section} tabIndex={-1} hidden={!open.length && !action}>
      <SectionHeader
        title="Your list"
        subtitle={
          open.length
            ? `${countNoun(open.length, 'thing')} your hosts keep track of.`
            : 'What your hosts keep track of for you.'
        }
        action={
          <Button variant="ghost" size="sm" onClick={() => navigate('/list')}>
            Show all
          </Button>
        }
      />
      <PendingCard action={action} onDismiss={dismiss} />
      {open.length > 0 && (
        <div className="qn-home-list">
          {open.slice(0, shownItems).map((item) => (
            <ItemRow key={item.id} item={item} now={now} />
          ))}
          {more > 0 && <Row to="/list" title={`${more} more`} chevron />}
        </div>
      )}
    </section>
  );
}

function ItemRow({ item, now }: { item: ListItem; now: number }) {
  // Undefined for an item without a readable day, which then has nothing at its end. An overdue
  // one shows the bare word "Overdue" and not the longer text with its day.
  const due = dueText(item, now);
  return (
    <Row
      to="/list"
      leading={<Icon name="circle" className="qn-home-list__circle" />}
      title={
        <>
          {listItemText(item)}
          {item.flags?.careful && (
            <Icon
              name="shield-alert"
              size={16}
              className="qn-home-list__careful"
              role="img"
              aria-hidden={false}
              aria-label="Be careful, check it's real"
            />
          )}
        </>
      }
      trailing={
        due && (
          <span className={due.overdue ? 'qn-home-list__overdue' : undefined}>
            {due.overdue ? 'Overdue' : due.text}
          </span>
        )
      }
    />
  );
}
