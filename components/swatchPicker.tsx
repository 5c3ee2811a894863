/*
 * Draws a labelled row of native radio inputs, one per option, each given its colour through the
 * `--swatch` custom property. The parent owns the value: a click only reports the option through
 * `onChange`, and the check moves once the new `value` comes back as a prop.
 */
import { type CSSProperties, useId } from 'react';
import './swatchPicker.css';

export interface SwatchPickerProps<T extends string> {
  label: string;
  options: readonly { value: T; label: string; css: string }[];
  value: T;
  onChange(value: T): void;
}

export function SwatchPicker<T extends string>({
  label,
  options,
  value,
  onChange,
}: SwatchPickerProps<T>) {
  // Also the radios' shared `name`, which makes them one group for the arrow keys and keeps two
  // pickers on a page apart.
  const id = useId();
  return (
    <div className="qn-swatches" role="radiogroup" aria-labelledby={`${id}-label`}>
      <span className="qn-field__label" id={`${id}-label`}>
        {label}
      </span>
      <span className="qn-swatches__options">
        {options.map((option) => (
          <input
            key={option.value}
            type="radio"
            name={id}
            className="qn-swatches__swatch"
            style={{ '--swatch': option.css } as CSSProperties}
            aria-label={option.label}
            title={option.label}
            checked={option.value === value}
            onChange={() => onChange(option.value)}
          />
        ))}
      </span>
    </div>
  );
}
