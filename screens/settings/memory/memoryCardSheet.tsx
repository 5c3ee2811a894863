/*
 * Shows one memory card, either as a line with buttons to pin, edit and delete, or as a form while
 * there is a draft. Beginning and ending an edit goes through `edit`, which also tells the parent,
 * so that it can hold on to the card meanwhile. Saving falls back to adding a new card when the
 * old one is gone.
 */
import { useState } from 'react';
import { errorText, Icon, IconButton, runAction, toast } from '@/components';
import type { MemoryCard } from '@/core/db';
import { cardOrigin, deleteCards, editCard } from '@/core/memory';
import { addOwnCard } from './addMemoryForm';
import { type MemoryDraft, MemoryText } from './memoryText';

interface MemoryCardSheetProps {
  c: MemoryCard;
  /** Tells when the listener begins to edit it, and when they have finished. */
  onEditing(on: boolean): void;
  onChanged(): void;
}

const shortDay = (at: number) =>
  new Date(at).toLocaleDateString('en-US', { month: 'short', day: 'numeric' });

/** One card. While it is edited, what the hosts change of it meanwhile leaves the typed words alone. */
export function MemoryCardSheet({ c, onEditing, onChanged }: MemoryCardSheetProps) {
  const { id, text, kind, pinned, sensitive, expiresAt } = c;
  // Undefined means that the card isn't being edited.
  const [draft, setDraft] = useState<MemoryDraft>();
  const [busy, setBusy] = useState(false);
  const change = async (work: () => Promise<unknown>) => {
    // Pinning and deleting share this. The parent reads anew only after success.
    if (await runAction(work)) onChanged();
  };
  // Called with a draft it opens the form, without one it closes it. Both states change together,
  // as the parent's kept copy must last exactly as long as the form.
  const edit = (now?: MemoryDraft) => {
    setDraft(now);
    onEditing(now !== undefined);
  };
  // An object is truthy even with no text in it, so clearing the field doesn't close the form.
  if (draft) {
    const save = async () => {
      setBusy(true);
      try {
        // The hosts may have forgotten it meanwhile. What was typed is kept all the same.
        if (!(await editCard(id, draft))) await addOwnCard(draft);
        // Lets the parent drop its kept copy, which would otherwise go on hiding the saved text
        // after the reading. A failed save never gets here, so the form stays open with the words
        // in it.
        edit();
        onChanged();
      } catch (error) {
        toast({ title: errorText(error) });
      } finally {
        setBusy(false);
      }
    };
    return (
      <MemoryText
        label="What your hosts remember"
        draft={draft}
        onChange={setDraft}
        action="Save"
        busy={busy}
        onSubmit={save}
        onCancel={() => edit()}
      />
    );
  }
  // Parts that don't apply are false or undefined and are filtered out before joining, so no stray
  // dots appear between them.
  const about = [
    cardOrigin(c),
    expiresAt !== undefined && `until ${shortDay(expiresAt)}`,
    sensitive && 'kept because you asked',
  ];
  return (
    <div className="qn-memory-line">
      <p className="qn-memory-line__text">
        {pinned && (
          <Icon name="pin" size={14} role="img" aria-hidden={undefined} aria-label="Pinned" />
        )}
        {text}
        <small>{about.filter(Boolean).join(' · ')}</small>
      </p>
      <span className="qn-memory-line__actions">
        <IconButton
          icon={pinned ? 'pin-off' : 'pin'}
          label={pinned ? 'Unpin' : 'Pin: your hosts always keep it in mind'}
          aria-label={`${pinned ? 'Unpin' : 'Pin'}: ${text}`}
          size="sm"
          active={pinned ?? false}
          onClick={() => void change(() => editCard(id, { pinned: !pinned }))}
        />
        <IconButton
          icon="edit"
          label="Edit"
          aria-label={`Edit: ${text}`}
          size="sm"
          onClick={() => edit({ text, kind })}
        />
        <IconButton
          icon="trash"
          label="Delete"
          aria-label={`Delete: ${text}`}
          size="sm"
          onClick={() => void change(() => deleteCards([id]))}
        />
      </span>
    </div>
  );
}
