/*
 * Shows what a station's hosts remember, in two lists, and lets the listener correct, keep, close
 * or forget an entry. Memories subscribes to the stored entries, filters them for the chosen list
 * and hands each to a Memory. An edit travels back up to Memories, which writes it with
 * editShowMemory and leaves its own entries untouched; the screen changes when the subscription
 * delivers again.
 */
import { useEffect, useState } from 'react';
import { Button, Hint, runAction, Sheet, TextArea, useNow } from '@/components';
import { observeQuery } from '@/core/db';
import {
  editShowMemory,
  isOpenThread,
  readShowMemory,
  type ShowMemoryEdit,
  type ShowMemoryEntry,
} from '@/core/radio';
import { dayKey } from '@/core/text';
import { type MemoryList, memoriesOf, memoryDetails, memoryPartner } from './memoryTexts';
import './showMemorySheet.css';

interface ShowMemorySheetProps {
  /** The station's id. */
  station: string;
  open: boolean;
  close(): void;
}

/**
 * The values are those memoriesOf filters by. Each list has its own text for when nothing is left
 * after filtering.
 */
const lists = [
  { value: 'today', label: 'Today’s show', empty: 'No public host lines remembered today.' },
  {
    value: 'lasting',
    label: 'Lasting memories',
    empty:
      'No lasting show memories yet. Keep a line from today, or let the hosts build a history on air.',
  },
] as const;

/** What the hosts of a station remember of their own talk. */
export function ShowMemorySheet({ station, open, close }: ShowMemorySheetProps) {
  // Only the filter changes with this: Memories stays in place, so switching lists doesn't read
  // the entries again.
  const [chosen, setChosen] = useState<MemoryList>('today');
  return (
    <Sheet
      open={open}
      onClose={close}
      title="Show Memory"
      description="On this device, for this station. Personal segments and listener requests stay out."
    >
      <div className="qn-memories__lists">
        {lists.map(({ value, label }) => (
          <Button
            key={value}
            size="sm"
            variant={value === chosen ? 'primary' : 'ghost'}
            aria-pressed={value === chosen}
            onClick={() => setChosen(value)}
          >
            {label}
          </Button>
        ))}
      </div>
      <Memories station={station} list={chosen} />
    </Sheet>
  );
}

/** Lives as long as the sheet is on the page, and with it what was read and what is being corrected. */
function Memories({ station, list }: { station: string; list: MemoryList }) {
  // Undefined until the first result, when nothing is drawn. An empty array means that the reading
  // is done and shows the list's empty text.
  const [entries, setEntries] = useState<ShowMemoryEntry[]>();
  const [failed, setFailed] = useState(false);
  // One time for all entries, which decides what counts as today and which threads are still open.
  const now = useNow();
  // The id of the entry being corrected, or empty for none. Being a single id, it allows one open
  // form at a time.
  const [correcting, setCorrecting] = useState('');

  useEffect(() => {
    const reading = observeQuery(() => readShowMemory(station)).subscribe({
      next: setEntries,
      error: () => setFailed(true),
    });
    // Ends the subscription when the station changes or the sheet goes, so that late results of
    // the old one don't land here.
    return () => reading.unsubscribe();
  }, [station]);

  // Comes before the check for entries, as a first read that fails leaves them undefined and would
  // show nothing.
  if (failed) return <p role="alert">Could not read show memory on this device.</p>;
  if (!entries) return null;
  const shown = memoriesOf(list, entries, dayKey(now));
  if (shown.length === 0) return <Hint>{lists.find(({ value }) => value === list)?.empty}</Hint>;

  const edit = async (entry: ShowMemoryEntry, action: ShowMemoryEdit, text?: string) => {
    // The form closes only if runAction reports success; otherwise it stays open with the typed
    // text.
    const done = await runAction(() => editShowMemory(station, entry.id, action, text));
    if (done) setCorrecting('');
  };
  return (
    <ul className="qn-memories">
      {shown.map((entry) => (
        <Memory
          key={entry.id}
          entry={entry}
          now={now}
          correcting={correcting === entry.id}
          onCorrect={(on) => setCorrecting(on ? entry.id : '')}
          onEdit={(action, text) => edit(entry, action, text)}
        />
      ))}
    </ul>
  );
}

interface MemoryProps {
  entry: ShowMemoryEntry;
  now: number;
  correcting: boolean;
  onCorrect(on: boolean): void;
  /**
   * The text goes along only with 'correct'.
   */
  onEdit(action: ShowMemoryEdit, text?: string): Promise<void>;
}

/**
 * Holds no state of its own: whether it shows the form is decided by Memories. The Keep button
 * sends 'keep' for a kept entry too, so turning that into an unpin is left to editShowMemory.
 */
function Memory({ entry, now, correcting, onCorrect, onEdit }: MemoryProps) {
  // The dialog blocks, and the edit is sent only if the listener agrees.
  const forget = () => confirm('Forget this show memory?') && onEdit('forget');
  return (
    <li className="qn-memory">
      <p className="qn-memory__head">
        <b>{entry.name}</b>
        {memoryPartner(entry)} · <small>{memoryDetails(entry, now)}</small>
        {entry.kept && ' · Kept'}
      </p>
      {correcting ? (
        <Correction
          text={entry.text}
          onSave={(text) => onEdit('correct', text)}
          onCancel={() => onCorrect(false)}
        />
      ) : (
        <p className="qn-memory__text">{entry.text}</p>
      )}
      <details className="qn-memory__why">
        <summary>Why saved?</summary>
        From a completed on-air line on this device: “{entry.quote}”
      </details>
      <div className="qn-memory__actions">
        <Button variant="ghost" size="sm" onClick={() => onCorrect(true)}>
          Correct
        </Button>
        <Button variant="ghost" size="sm" onClick={() => onEdit('keep')}>
          {entry.kept ? 'Unpin' : 'Keep'}
        </Button>
        {isOpenThread(entry, now) && (
          <Button variant="ghost" size="sm" onClick={() => onEdit('close')}>
            Close thread
          </Button>
        )}
        <Button variant="ghost" size="sm" onClick={forget}>
          Forget
        </Button>
      </div>
    </li>
  );
}

interface CorrectionProps {
  text: string;
  onSave(text: string): Promise<void>;
  onCancel(): void;
}

function Correction({ text, onSave, onCancel }: CorrectionProps) {
  // The entry's text is just the starting value, so a new result from the store doesn't overwrite
  // what is being typed. Cancel removes the form and the typed text with it.
  const [corrected, setCorrected] = useState(text);
  return (
    <form
      className="qn-memory__correction"
      onSubmit={(event) => {
        // Without this the browser would submit the form itself and load the page anew.
        event.preventDefault();
        // Not awaited here, since Memories closes the form once the edit is through.
        void onSave(corrected);
      }}
    >
      <TextArea
        label="Correct memory"
        rows={2}
        autoResize
        maxLength={500}
        value={corrected}
        onChange={setCorrected}
        autoFocus
      />
      <Button type="submit" size="sm">
        Save correction
      </Button>
      <Button variant="ghost" size="sm" onClick={onCancel}>
        Cancel
      </Button>
    </form>
  );
}
