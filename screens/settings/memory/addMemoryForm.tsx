/*
 * Lets the listener write a memory card of their own. The form holds the draft and gives it to
 * addOwnCard, which turns a refusal by addCard into an error that can be shown as it is. On such
 * an error the form stays open with the typed words.
 */
import { useState } from 'react';
import { errorText, toast } from '@/components';
import { addCard } from '@/core/memory';
import { type MemoryDraft, MemoryText } from './memoryText';

/** Why a card was not taken. */
const refusals: Record<string, string> = {
  secret: 'Passwords, codes, numbers and addresses are never kept.',
  full: 'Your hosts remember up to 60 cards. Delete a few first.',
};

/** Fails with a finished sentence when the card is refused. */
export async function addOwnCard(draft: MemoryDraft): Promise<void> {
  const { put, refused = '' } = await addCard({ ...draft, source: 'you' });
  // A reason that isn't in `refusals` gets the general sentence.
  if (!put) throw new Error(refusals[refused] ?? 'That one could not be added.');
}

export function AddMemoryForm({ onDone }: { onDone(): void }) {
  const [draft, setDraft] = useState<MemoryDraft>({ text: '', kind: 'about' });
  const [busy, setBusy] = useState(false);
  const add = async () => {
    setBusy(true);
    try {
      await addOwnCard(draft);
      // Reached only when the card was taken. Cancel calls the same onDone.
      onDone();
    } catch (error) {
      toast({ title: errorText(error) });
    } finally {
      setBusy(false);
    }
  };
  return (
    <MemoryText
      label="Something your hosts should remember"
      placeholder="I'm training for a half marathon in March"
      draft={draft}
      onChange={setDraft}
      action="Add"
      busy={busy}
      onSubmit={add}
      onCancel={onDone}
    />
  );
}
