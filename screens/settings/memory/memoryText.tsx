/*
 * The form for a card's text and kind, shared by adding and editing. It keeps no state: each
 * change goes up as a whole new draft, and the parent passes it back in.
 */
import { Button, Select, TextArea } from '@/components';
import { type CardKind, cardKindLabels, cardKinds } from '@/core/memory';

const maxLength = 200;
/**
 * Measured without the spaces around the text, unlike the counter on screen: " a  " counts as 4
 * there but trims to 1, so the button stays disabled.
 */
const minLength = 3;

export interface MemoryDraft {
  text: string;
  kind: CardKind;
}

interface MemoryTextProps {
  label: string;
  placeholder?: string;
  draft: MemoryDraft;
  onChange(draft: MemoryDraft): void;
  /** "Add" or "Save". */
  action: string;
  busy: boolean;
  onSubmit(): void;
  onCancel(): void;
}

/** A browser would start before the first word. */
const startAtEnd = (field: HTMLTextAreaElement | null) =>
  field?.setSelectionRange(field.value.length, field.value.length);

/** The text and kind of a card, as the listener writes them. */
export function MemoryText({
  label,
  placeholder,
  draft,
  onChange,
  action,
  busy,
  onSubmit,
  onCancel,
}: MemoryTextProps) {
  // startAtEnd stands outside the component so that the ref stays the same function. React would
  // call an inline one again on each render, and the cursor would jump to the end with every
  // letter typed.
  const { text, kind } = draft;
  return (
    <div className="qn-memory-form">
      <TextArea
        label={label}
        placeholder={placeholder}
        rows={2}
        autoResize
        autoFocus
        ref={startAtEnd}
        maxLength={maxLength}
        value={text}
        onChange={(text) => onChange({ ...draft, text })}
      />
      <div className="qn-memory-form__end">
        <Select
          label="Kind"
          value={kind}
          options={cardKinds.map((value) => ({ value, label: cardKindLabels[value] }))}
          onChange={(kind) => onChange({ ...draft, kind })}
        />
        <output>
          {text.length}/{maxLength}
        </output>
        <Button variant="ghost" onClick={onCancel}>
          Cancel
        </Button>
        <Button
          variant="primary"
          loading={busy}
          disabled={text.trim().length < minLength}
          onClick={onSubmit}
        >
          {action}
        </Button>
      </div>
    </div>
  );
}
