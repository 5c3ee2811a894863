/*
 * Renders one of two shapes around the same content: a button when there is `onClick` and no
 * `onRemove`, else a span that may hold a remove button. The remaining props go to whichever is
 * the outer element, hence the wide `HTMLElement` attributes.
 */
import { type HTMLAttributes, useId } from 'react';
import { classNames } from './classNames';
import { Icon, type IconName } from './icon';
import './chip.css';

export interface ChipProps extends HTMLAttributes<HTMLElement> {
  /**
   * On a tag this reaches only the remove button.
   */
  disabled?: boolean;
  icon?: IconName;
  /** Makes it a choice, which is on or off. */
  selected?: boolean;
  onRemove?(): void;
  removeLabel?: string;
  size?: 'md' | 'sm';
}

/** A choice or a small button when it can be pressed, else a tag, with a button to remove it. */
export function Chip({
  children,
  icon,
  selected,
  onClick,
  onRemove,
  removeLabel = 'Remove',
  size = 'md',
  disabled,
  className,
  ...rest
}: ChipProps) {
  // Ties the remove button to the label, so that "Remove" is announced together with what it
  // removes.
  const id = useId();
  const names = classNames(
    'qn-chip',
    `qn-chip--${size}`,
    selected && 'qn-chip--selected',
    className,
  );
  const content = (
    <>
      {icon && <Icon name={icon} size={size === 'sm' ? 14 : 16} />}
      <span className="qn-chip__label" id={id}>
        {children}
      </span>
    </>
  );
  // With `onRemove` given, `onClick` is not attached, since a button may not hold another button.
  if (onClick && !onRemove) {
    return (
      <button
        type="button"
        className={names}
        aria-pressed={selected}
        disabled={disabled}
        onClick={onClick}
        {...rest}
      >
        {content}
      </button>
    );
  }
  return (
    <span className={names} {...rest}>
      {content}
      {onRemove && (
        <button
          type="button"
          className="qn-chip__remove"
          aria-label={removeLabel}
          aria-describedby={id}
          onClick={onRemove}
          disabled={disabled}
        >
          <Icon name="close" size={14} />
        </button>
      )}
    </span>
  );
}
