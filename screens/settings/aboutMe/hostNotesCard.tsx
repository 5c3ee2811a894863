/*
 * Shows the notes kept in the profile and a small form that appends another one. Both adding and
 * removing go through change, which turns an edit of the list into an update of the profile. A
 * note's optional day is stored as a moment, the last minute of that day, and the list compares it
 * with the clock to say whether the note has run out.
 */
import { useState } from 'react';
import { Button, FormGrid, FormSection, runAction, TextField } from '@/components';
import type { ProfileNote } from '@/core/db';
import { newId } from '@/core/text';
import { useOneAction } from '../oneAction';
import { endOfDay } from './dates';
import type { ProfileCardProps } from './profileField';
import { SavedList } from './savedList';

function untilText({ until }: ProfileNote, now: number): string {
  if (until === undefined) return 'No end date';
  return until < now ? 'Expired' : `Until ${new Date(until).toLocaleDateString()}`;
}

export function HostNotesCard({ profile, update }: ProfileCardProps) {
  const [text, setText] = useState('');
  const [day, setDay] = useState('');
  const once = useOneAction();
  // Edits the list that update hands over rather than profile.notes of this render, so a note that
  // came in meanwhile isn't overwritten.
  const change = (edit: (notes: ProfileNote[]) => ProfileNote[]) =>
    update(({ notes }) => ({ notes: edit(notes) }));
  const add = () =>
    once(async () => {
      // Enter in the field gets here without passing the disabled button, so blank text is turned
      // away again.
      if (!text.trim()) return;
      // An empty day doesn't match the pattern in dateOf, so until is undefined and the note has
      // no end.
      const note = { id: newId(), text: text.trim(), until: endOfDay(day) };
      await change((notes) => [...notes, note]);
      setText('');
      setDay('');
    });
  return (
    <FormSection
      title="Notes for your hosts"
      description="Anything you want them to know or mention: a shout-out, a goal, a little joke."
    >
      <SavedList
        items={profile.notes}
        icon="note"
        title={({ text }) => text}
        subtitle={(note) => untilText(note, Date.now())}
        removeLabel={({ text }) => `Remove note: ${text}`}
        onRemove={(gone) =>
          void runAction(() => change((notes) => notes.filter(({ id }) => id !== gone.id)))
        }
      />
      <FormGrid>
        <TextField
          label="Note"
          placeholder="I'm running my first 10K on Sunday"
          value={text}
          onChange={setText}
          onKeyDown={({ key, nativeEvent }) => {
            // Enter also confirms a word in an input method, and that press must not add the
            // half-written note.
            if (key === 'Enter' && !nativeEvent.isComposing) void add();
          }}
        />
        <TextField label="Until (optional)" type="date" value={day} onChange={setDay} />
      </FormGrid>
      <div className="qn-about-me__add">
        <Button icon="plus" disabled={!text.trim()} onClick={add}>
          Add note
        </Button>
      </div>
    </FormSection>
  );
}
