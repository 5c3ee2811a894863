/*
 * A small form for typing an item with an optional day. It saves through addListItem, then calls
 * onDone, which Cancel calls as well; a failed save leaves the form and its text in place.
 */
import { type FormEvent, type Ref, useState } from 'react';
import { Button, errorText, TextField, toast } from '@/components';
import { addListItem } from '@/core/memory';
import './addItemForm.css';

interface AddItemFormProps {
  ref: Ref<HTMLFormElement>;
  onDone: () => void;
}

export function AddItemForm({ ref, onDone }: AddItemFormProps) {
  const [what, setWhat] = useState('');
  const [due, setDue] = useState('');
  const [isBusy, setBusy] = useState(false);

  const add = async (event: FormEvent) => {
    event.preventDefault();
    // Spaces alone do not count as text, and a second submit during a save does nothing, so one
    // entry is not sent twice.
    if (!what.trim() || isBusy) return;
    setBusy(true);
    try {
      // An empty date is left out altogether instead of being passed as an empty string. A date
      // field gives a day without a time, hence dueAllDay.
      const { before } = await addListItem(
        {
          what,
          kind: 'todo',
          ...(due && { due, dueAllDay: true }),
          source: { type: 'you', label: 'You added it' },
        },
        Date.now(),
        { typed: true },
      );
      // Adding the words of a finished item again gives no message; the toast is for one that was
      // still open or snoozed.
      const wasOpen = before?.status === 'open' || before?.status === 'snoozed';
      if (wasOpen) toast('That one is already on Your list.');
      onDone();
    } catch (error) {
      const text = errorText(error);
      // Compares the exact error text, so this has to change together with the message addListItem
      // throws.
      toast.error(text === 'empty item' ? 'Write a few words first.' : text);
      // Reset after a failure only. After a success the form stays busy, so it can't be sent again
      // before it is taken away.
      setBusy(false);
    }
  };

  return (
    <form className="qn-add-item" ref={ref} onSubmit={add}>
      <TextField
        label="Something to keep track of"
        placeholder="Send Priya the quotes"
        maxLength={160}
        value={what}
        onChange={setWhat}
        autoFocus
      />
      <TextField label="Due (optional)" type="date" value={due} onChange={setDue} />
      <div className="qn-add-item__buttons">
        <Button variant="ghost" onClick={onDone}>
          Cancel
        </Button>
        <Button variant="primary" type="submit" disabled={!what.trim()} loading={isBusy}>
          Add
        </Button>
      </div>
    </form>
  );
}
