/*
 * Renders two kinds of button: one with text and optional icons on either side, and one that is
 * only an icon with a name. Both spread the caller's remaining props last, so these replace what
 * is set here, such as `type` or `aria-label`, while `className` is taken out first and added to
 * the list.
 */
import type { ComponentProps } from 'react';
import { classNames } from './classNames';
import { Icon, type IconName, type IconProps } from './icon';
import './button.css';

export interface ButtonProps extends ComponentProps<'button'> {
  variant?: 'secondary' | 'primary' | 'ghost' | 'accent' | 'danger' | 'icon';
  size?: 'sm' | 'md' | 'lg';
  icon?: IconName;
  iconRight?: IconName;
  /** Busy: it cannot be pressed and keeps its size. */
  loading?: boolean;
  /** As wide as its container. */
  block?: boolean;
}

/**
 * While loading, the click handler is swapped for one that cancels the event, so a button passed
 * the type `submit` does not send its form either. The content stays rendered beside the spinner.
 */
export function Button({
  variant = 'secondary',
  size = 'md',
  icon,
  iconRight,
  loading = false,
  block,
  className,
  children,
  onClick,
  ...rest
}: ButtonProps) {
  const iconSize = size === 'sm' ? 16 : 18;
  // An icon button draws no children: a string becomes its accessible name, while other nodes give
  // none, so the caller then has to pass `aria-label`.
  const iconOnly = variant === 'icon';
  return (
    <button
      type="button"
      className={classNames(
        'qn-btn',
        `qn-btn--${variant}`,
        `qn-btn--${size}`,
        block && 'qn-btn--block',
        loading && 'qn-btn--loading',
        className,
      )}
      // Disabled in earnest it would lose the focus, and the keyboard its place.
      aria-disabled={loading || undefined}
      aria-busy={loading || undefined}
      onClick={loading ? (event) => event.preventDefault() : onClick}
      aria-label={iconOnly && typeof children === 'string' ? children : undefined}
      {...rest}
    >
      <span className="qn-btn__content">
        {icon && <Icon name={icon} size={iconSize} />}
        {!iconOnly && children}
        {iconRight && <Icon name={iconRight} size={iconSize} />}
      </span>
      {loading && <Icon name="spinner" size={iconSize} className="qn-btn__spinner" />}
    </button>
  );
}

export interface IconButtonProps extends Omit<ComponentProps<'button'>, 'children'> {
  icon: IconName;
  /** The accessible name and the tooltip. */
  label: string;
  variant?: 'ghost' | 'solid' | 'primary' | 'accent';
  size?: 'sm' | 'md' | 'lg' | 'xl';
  /** Makes it a toggle that is on or off. */
  active?: boolean;
  /**
   * Spread after the size from `iconSizes`, so a `size` in here wins.
   */
  iconProps?: Omit<IconProps, 'name'>;
}

const iconSizes = { sm: 18, md: 20, lg: 22, xl: 28 };

export function IconButton({
  icon,
  label,
  variant = 'ghost',
  size = 'md',
  active,
  iconProps,
  className,
  ...rest
}: IconButtonProps) {
  // Without `active` the attribute `aria-pressed` is left out and this is a plain button; `false`
  // is written out, as a toggle that is off.
  return (
    <button
      type="button"
      className={classNames(
        'qn-iconbtn',
        `qn-iconbtn--${variant}`,
        `qn-iconbtn--${size}`,
        active && 'qn-iconbtn--active',
        className,
      )}
      aria-label={label}
      aria-pressed={active}
      title={label}
      {...rest}
    >
      <Icon name={icon} size={iconSizes[size]} {...iconProps} />
    </button>
  );
}
