/*
 * Keeps the reminders of the profile: a list sorted by time, a form for another one, and a button
 * that clears those long past. The typed local time becomes a number in milliseconds on each
 * render, and that number is what is stored and compared. Removing one and clearing the old ones
 * share keep, which filters the list that update hands over.
 */
import { useState } from 'react';
import {
  Button,
  FormGrid,
  FormSection,
  runAction,
  StatusLine,
  TextButton,
  TextField,
} from '@/components';
import type { ProfileReminder } from '@/core/db';
import { dayMs, newId } from '@/core/text';
import { useOneAction } from '../oneAction';
import type { ProfileCardProps } from './profileField';
import { SavedList } from './savedList';

/**
 * No locale is given, so the order and the words follow the listener's own. The year isn't shown.
 */
const timeText = (at: number) =>
  new Date(at).toLocaleString(undefined, {
    weekday: 'short',
    month: 'short',
    day: 'numeric',
    hour: 'numeric',
    minute: '2-digit',
  });

export function RemindersCard({ profile, update }: ProfileCardProps) {
  const now = Date.now();
  const [text, setText] = useState('');
  const [time, setTime] = useState('');
  const once = useOneAction();
  const change = (edit: (reminders: ProfileReminder[]) => ProfileReminder[]) =>
    update(({ reminders }) => ({ reminders: edit(reminders) }));
  // Takes the test for what stays, not for what goes, which is why both callers pass a negated
  // condition.
  const keep = (isKept: (reminder: ProfileReminder) => boolean) =>
    void runAction(() => change((reminders) => reminders.filter(isKept)));
  // The field gives a local time without a zone, and so it is read.
  const at = time ? new Date(time).getTime() : Number.NaN;
  const add = () =>
    once(async () => {
      // The time was worked out in the render. The button is disabled while it is NaN, so an empty
      // or unreadable time isn't stored.
      const reminder = { id: newId(), text: text.trim(), at };
      await change((reminders) => [...reminders, reminder]);
      setText('');
      setTime('');
    });
  // Past isn't yet old: a reminder due half of dayMs ago reads "done" but survives the clearing,
  // one due two dayMs ago goes.
  const isOld = (reminder: ProfileReminder) => reminder.at < now - dayMs;
  // Earliest first, so the ones that are done stand above those to come. The copy leaves the
  // profile's own order alone.
  const reminders = profile.reminders.toSorted((a, b) => a.at - b.at);
  return (
    <FormSection
      title="Reminders"
      description="Hosts mention them in the breaks before they are due."
    >
      <SavedList
        items={reminders}
        icon="alarm-clock"
        title={({ text }) => text}
        subtitle={({ at }) => `${timeText(at)}${at < now ? ' · done' : ''}`}
        removeLabel={({ text }) => `Remove reminder: ${text}`}
        onRemove={(gone) => keep(({ id }) => id !== gone.id)}
      />
      <FormGrid>
        <TextField
          label="Remind me to"
          placeholder="Call the pharmacy"
          value={text}
          onChange={setText}
        />
        <TextField label="When" type="datetime-local" value={time} onChange={setTime} />
      </FormGrid>
      <div className="qn-about-me__add">
        <Button icon="plus" disabled={!text.trim() || Number.isNaN(at)} onClick={add}>
          Add reminder
        </Button>
      </div>
      {reminders.some(isOld) && (
        <StatusLine tone="muted">
          <TextButton onClick={() => keep((reminder) => !isOld(reminder))}>
            Clear old reminders
          </TextButton>
        </StatusLine>
      )}
    </FormSection>
  );
}
