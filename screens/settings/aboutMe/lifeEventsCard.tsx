/*
 * Lists the life events of the profile, nearest first, above a form for another one. An event
 * keeps its day as text and a flag for coming back each year; how far off it is gets worked out
 * from lifeEventWhen on each render. One reading of the clock serves both the sorting and the
 * lines, so they agree with each other.
 */
import { useState } from 'react';
import { Button, FormGrid, FormSection, runAction, TextField, Toggle } from '@/components';
import type { LifeEvent } from '@/core/db';
import { lifeEventWhen } from '@/core/memory';
import { dayKey, newId } from '@/core/text';
import { useOneAction } from '../oneAction';
import { dateOf } from './dates';
import type { ProfileCardProps } from './profileField';
import { SavedList } from './savedList';

/**
 * Both ends count: an event 0 or 30 days away gets its distance shown, one 31 days away doesn't.
 */
const soonDays = 30;

/**
 * Events without a next time go to the end. Two of them give Infinity - Infinity, which is NaN;
 * sorting takes that as equal and keeps their stored order.
 */
const daysAway = (event: LifeEvent, now: number) =>
  lifeEventWhen(event, now)?.daysAway ?? Number.POSITIVE_INFINITY;

/** When it is, whether it comes back, and how far it is when it is near. */
function lifeEventLine(event: LifeEvent, now: number): string {
  // The year is left out for a yearly event, as it would name the first occasion and not the
  // coming one.
  const date = dateOf(event.date)?.toLocaleDateString(undefined, {
    month: 'long',
    day: 'numeric',
    ...(!event.yearly && { year: 'numeric' }),
  });
  const away = lifeEventWhen(event, now);
  const near = away && away.daysAway >= 0 && away.daysAway <= soonDays ? away.when : undefined;
  // Parts that are undefined or false drop out. A date that can't be read is shown as it was
  // stored.
  return [date ?? event.date, event.yearly && 'every year', near].filter(Boolean).join(' · ');
}

export function LifeEventsCard({ profile, update }: ProfileCardProps) {
  const now = Date.now();
  const [title, setTitle] = useState('');
  const [date, setDate] = useState('');
  const [yearly, setYearly] = useState(true);
  const once = useOneAction();
  const change = (edit: (events: LifeEvent[]) => LifeEvent[]) =>
    update(({ lifeEvents }) => ({ lifeEvents: edit(lifeEvents) }));
  const add = () =>
    once(async () => {
      // Nothing is checked here: the button is disabled until there is a title and a date.
      const event = { id: newId(), title: title.trim(), date, yearly };
      await change((events) => [...events, event]);
      setTitle('');
      setDate('');
    });
  // toSorted gives a copy, so the order in the profile stays untouched.
  const events = profile.lifeEvents.toSorted((a, b) => daysAway(a, now) - daysAway(b, now));
  return (
    <FormSection
      title="Life events"
      description="Birthdays, anniversaries, big days. Hosts bring them up the week before and on the day."
    >
      <SavedList
        items={events}
        icon="calendar-heart"
        title={({ title }) => title}
        subtitle={(event) => lifeEventLine(event, now)}
        removeLabel={({ title }) => `Remove ${title}`}
        onRemove={(gone) =>
          void runAction(() => change((all) => all.filter(({ id }) => id !== gone.id)))
        }
      />
      <FormGrid>
        <TextField label="What" placeholder="Mom's birthday" value={title} onChange={setTitle} />
        <TextField
          label="Date"
          type="date"
          placeholder={dayKey(now)}
          value={date}
          onChange={setDate}
        />
      </FormGrid>
      <div className="qn-about-me__add">
        <Toggle label="Every year" checked={yearly} onChange={setYearly} />
        <Button icon="plus" disabled={!title.trim() || !date} onClick={add}>
          Add event
        </Button>
      </div>
    </FormSection>
  );
}
