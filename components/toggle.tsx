/*
 * A controlled switch made of a button with `role="switch"`: a click reports the opposite of
 * `checked`, and the state changes only when the parent passes it back. With a `label` it becomes
 * a row whose text is tied to the button by ids.
 */
import { type ComponentProps, type ReactNode, useId } from 'react';
import { classNames } from './classNames';
import './toggle.css';

export interface ToggleProps extends Omit<ComponentProps<'button'>, 'onChange' | 'children'> {
  checked: boolean;
  onChange(checked: boolean): void;
  /** Makes it a row whose text switches too; without one, give it an `aria-label`. */
  label?: ReactNode;
  description?: ReactNode;
  size?: 'md' | 'sm';
}

export function Toggle({
  checked,
  onChange,
  label,
  description,
  size = 'md',
  id,
  className,
  ...rest
}: ToggleProps) {
  const ownId = useId();
  // The ids of the label and the description derive from this one, so an `id` from the caller must
  // be unique on the page.
  const switchId = id ?? ownId;
  const control = (
    <button
      type="button"
      role="switch"
      id={switchId}
      className={classNames('qn-switch', `qn-switch--${size}`, !label && className)}
      aria-checked={checked}
      aria-labelledby={label ? `${switchId}-label` : undefined}
      aria-describedby={description ? `${switchId}-text` : undefined}
      onClick={() => onChange(!checked)}
      {...rest}
    />
  );
  // `className` goes to the outermost element: the button here, the row below.
  if (!label) return control;
  return (
    <div className={classNames('qn-toggle', rest.disabled && 'qn-toggle--disabled', className)}>
      <label className="qn-toggle__text" htmlFor={switchId}>
        <span className="qn-toggle__label" id={`${switchId}-label`}>
          {label}
        </span>
        {description && (
          <span className="qn-toggle__description" id={`${switchId}-text`}>
            {description}
          </span>
        )}
      </label>
      {control}
    </div>
  );
}
