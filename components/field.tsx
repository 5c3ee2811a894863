/*
 * Lays out form controls with a label before and one message line after, and links the three by
 * id. `TextField`, `TextArea` and `Select` each settle on an id, wrap their control in `Field` and
 * spread `described` onto it, so that label, control and message agree. They keep no value in
 * state: changes go out through `onChange` as the text or the option's value, not as the event.
 */
import { type ComponentProps, type ReactNode, useId } from 'react';
import { classNames } from './classNames';
import { Icon, type IconName } from './icon';
import './field.css';

interface FieldTexts {
  label?: ReactNode;
  hint?: ReactNode;
  /** Takes the place of the hint. */
  error?: ReactNode;
}

export interface FieldProps extends FieldTexts {
  /** The id of the control; the line below it has the id `<id>-msg`. */
  id: string;
  className?: string;
  children: ReactNode;
}

export function Field({ label, hint, error, id, className, children }: FieldProps) {
  // An error hides the hint: with the hint "Optional" and the error "Too long", only "Too long" is
  // shown. `described` tests the same pair, so a control points at the `-msg` line only when that
  // line is drawn.
  const message = error || hint;
  return (
    <div className={classNames('qn-field', Boolean(error) && 'qn-field--error', className)}>
      {label && (
        <label className="qn-field__label" htmlFor={id}>
          {label}
        </label>
      )}
      {children}
      {message && (
        <p className="qn-field__message" id={`${id}-msg`}>
          {message}
        </p>
      )}
    </div>
  );
}

/** What a control inside a field carries so that its message line is read with it. */
function described(id: string, { hint, error }: FieldTexts) {
  // `undefined` leaves an attribute out. For the id `name` with a hint alone, `aria-describedby`
  // is `name-msg` and there is no `aria-invalid`.
  return {
    id,
    'aria-invalid': error ? true : undefined,
    'aria-describedby': error || hint ? `${id}-msg` : undefined,
  };
}

/**
 * The native `onChange` is taken out because this one is given the text itself.
 */
export interface TextFieldProps extends FieldTexts, Omit<ComponentProps<'input'>, 'onChange'> {
  icon?: IconName;
  trailing?: ReactNode;
  onChange?(text: string): void;
}

export function TextField({
  label,
  hint,
  error,
  icon,
  trailing,
  onChange,
  id,
  className,
  ...rest
}: TextFieldProps) {
  const ownId = useId();
  // The caller's id wins; the generated one keeps label and message linked when none is given.
  // `useId` runs either way, as hooks must keep their order from render to render.
  const inputId = id ?? ownId;
  return (
    <Field id={inputId} label={label} hint={hint} error={error} className={className}>
      <span className="qn-input">
        {icon && <Icon name={icon} size={18} />}
        <input
          type="text"
          className="qn-input__control"
          onChange={(event) => onChange?.(event.target.value)}
          {...described(inputId, { hint, error })}
          {...rest}
        />
        {trailing}
      </span>
    </Field>
  );
}

export interface TextAreaProps extends FieldTexts, Omit<ComponentProps<'textarea'>, 'onChange'> {
  value: string;
  onChange?(text: string): void;
  /** Grows with its text. */
  autoResize?: boolean;
}

export function TextArea({
  label,
  hint,
  error,
  value,
  onChange,
  autoResize,
  id,
  className,
  ...rest
}: TextAreaProps) {
  const ownId = useId();
  const inputId = id ?? ownId;
  // While the value is empty, the copy holds the placeholder instead, so a long one still gets its
  // height. Without `autoResize` the attribute is left out.
  return (
    <Field id={inputId} label={label} hint={hint} error={error} className={className}>
      {/* An unseen copy of the text gives a growing field its height. */}
      <span
        className={classNames('qn-textarea', autoResize && 'qn-textarea--grows')}
        data-text={autoResize ? value || rest.placeholder : undefined}
      >
        <textarea
          className="qn-textarea__control"
          value={value}
          onChange={(event) => onChange?.(event.target.value)}
          {...described(inputId, { hint, error })}
          {...rest}
        />
      </span>
    </Field>
  );
}

export interface SelectOption<T extends string = string> {
  /**
   * Serves as the React key too, so it must be unique in the list.
   */
  value: T;
  label: string;
  disabled?: boolean;
  /** Shown while it is the value, and not offered. */
  hidden?: boolean;
}

export interface SelectProps<T extends string>
  extends FieldTexts,
    Omit<ComponentProps<'select'>, 'onChange' | 'value' | 'children'> {
  value: T;
  options: readonly SelectOption<T>[];
  onChange?(value: T): void;
}

export function Select<T extends string>({
  label,
  hint,
  error,
  value,
  options,
  onChange,
  id,
  className,
  ...rest
}: SelectProps<T>) {
  const ownId = useId();
  const inputId = id ?? ownId;
  return (
    <Field id={inputId} label={label} hint={hint} error={error} className={className}>
      <span className="qn-input qn-input--select">
        <select
          className="qn-input__control"
          value={value}
          onChange={(event) => {
            // The DOM gives a plain string; looking it up yields a `T` without a cast, and a value
            // that is not among the options is dropped.
            const chosen = options.find((option) => option.value === event.target.value);
            if (chosen) onChange?.(chosen.value);
          }}
          {...described(inputId, { hint, error })}
          {...rest}
        >
          {options.map((option) => (
            <option
              key={option.value}
              value={option.value}
              disabled={option.disabled}
              hidden={option.hidden}
            >
              {option.label}
            </option>
          ))}
        </select>
        <Icon name="chevron-down" size={18} />
      </span>
    </Field>
  );
}
