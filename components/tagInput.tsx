/*
 * A controlled field for a list of tags, shown as removable chips beside a text input. Enter, a
 * typed comma, leaving the field and a click on a suggestion all go through `add`, which clears
 * the text at once, passes the merged list to `onChange` and brings the text back if that is
 * refused. `addTags` does the merging and shares its case-blind comparison with the choice of
 * suggestions.
 */
import { type KeyboardEvent, type ReactNode, useId, useRef, useState } from 'react';
import { Chip } from './chip';
import { Field } from './field';
import './tagInput.css';

export interface TagInputProps {
  label: string;
  values: readonly string[];
  /** A promise of `false` says that the values were refused: then the typed text comes back. */
  onChange(values: string[]): unknown;
  placeholder?: string;
  suggestions?: readonly string[];
  hint?: ReactNode;
  max?: number;
}

const maxSuggestions = 6;

export function TagInput({
  label,
  values,
  onChange,
  placeholder,
  suggestions = [],
  hint,
  max = 12,
}: TagInputProps) {
  const [text, setText] = useState('');
  const input = useRef<HTMLInputElement>(null);
  const id = useId();

  const add = async (added: string) => {
    setText('');
    // `await` takes a plain return value as well as a promise. Only an exact `false` is a refusal,
    // so a handler that returns nothing counts as accepting.
    const kept = await onChange(addTags(values, added, max));
    // Whatever was typed during the wait wins over the refused text. The comma that triggered the
    // adding is cut: "rock," comes back as "rock".
    if (kept === false) setText((typed) => typed || added.replace(/,$/, ''));
  };

  const press = (event: KeyboardEvent<HTMLInputElement>) => {
    // Enter also takes the characters that an input method offers.
    if (event.nativeEvent.isComposing) return;
    if (event.key === 'Enter' && text.trim()) {
      event.preventDefault();
      add(text);
    }
    // Only in an empty input does Backspace take the last tag; otherwise it deletes characters as
    // usual.
    if (event.key === 'Backspace' && !text && values.length > 0) onChange(values.slice(0, -1));
  };

  // Filtering before the cut gives all six places to tags that are not chosen yet.
  const offered = suggestions.filter((tag) => !has(values, tag)).slice(0, maxSuggestions);
  return (
    <Field id={id} label={label} hint={hint}>
      <div
        className="qn-tag-input"
        onPointerDown={(event) => {
          // Only a press on the box's own free area moves the focus; chips and the input handle
          // theirs.
          if (event.target !== event.currentTarget) return;
          event.preventDefault();
          input.current?.focus();
        }}
      >
        {values.map((value) => (
          <Chip
            key={value}
            size="sm"
            onRemove={() => onChange(values.filter((other) => other !== value))}
          >
            {value}
          </Chip>
        ))}
        <input
          ref={input}
          id={id}
          className="qn-tag-input__control"
          value={text}
          placeholder={values.length === 0 ? placeholder : undefined}
          aria-describedby={hint ? `${id}-msg` : undefined}
          onChange={({ target }) =>
            target.value.endsWith(',') ? add(target.value) : setText(target.value)
          }
          onKeyDown={press}
          onBlur={() => text.trim() && add(text)}
        />
      </div>
      {offered.length > 0 && (
        <div className="qn-tag-input__suggestions">
          {offered.map((tag) => (
            <Chip key={tag} size="sm" icon="plus" onClick={() => add(tag)}>
              {tag}
            </Chip>
          ))}
        </div>
      )}
    </Field>
  );
}

/** Adds the comma-separated tags that are not there yet, whatever their case, up to the limit. */
export function addTags(values: readonly string[], text: string, max: number): string[] {
  const all = [...values];
  for (const piece of text.split(',').map((part) => part.trim())) {
    // Compares with the growing list, not with `values`, so "soul, Soul, ," adds a single "soul".
    if (piece && !has(all, piece)) all.push(piece);
  }
  // The cut is at the end, so in a full list the older tags stay and the new ones are dropped.
  return all.slice(0, max);
}

function has(values: readonly string[], tag: string): boolean {
  return values.some((value) => value.toLowerCase() === tag.toLowerCase());
}
