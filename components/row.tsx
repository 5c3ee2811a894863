/*
 * Draws one line of a list and picks its element by what the caller gives: a link for a route, a
 * button for a click handler alone, otherwise a plain div. The three share their classes and
 * content. List holds such rows in a div or a card.
 */
import type { ComponentProps, HTMLAttributes, MouseEvent, ReactElement, ReactNode } from 'react';
import { Card } from './card';
import { classNames } from './classNames';
import { Icon, type IconName } from './icon';
import { navigate } from './router';
import './row.css';

export interface RowProps extends Omit<HTMLAttributes<HTMLElement>, 'title' | 'children'> {
  title: ReactNode;
  subtitle?: ReactNode;
  /** An icon's name is drawn in a tile; anything else stands as it is. */
  leading?: IconName | ReactElement | false | null;
  trailing?: ReactNode;
  /** Makes the row a link to this route. */
  to?: string;
  chevron?: boolean;
  /**
   * On a link this also sets aria-current; on a button or div it only adds the class.
   */
  active?: boolean;
}

export function Row({
  title,
  subtitle,
  leading,
  trailing,
  to,
  onClick,
  chevron,
  active,
  className,
  ...rest
}: RowProps) {
  const names = classNames(
    'qn-row',
    (to || onClick) && 'qn-row--interactive',
    active && 'qn-row--active',
    className,
  );
  const content = (
    <>
      {typeof leading === 'string' ? (
        <span className="qn-row__tile">
          <Icon name={leading} size={18} />
        </span>
      ) : (
        leading
      )}
      <span className="qn-row__text">
        <span className="qn-row__title">{title}</span>
        {subtitle && <span className="qn-row__subtitle">{subtitle}</span>}
      </span>
      {trailing && <span className="qn-row__trailing">{trailing}</span>}
      {chevron && <Icon name="chevron-right" size={18} className="qn-row__chevron" />}
    </>
  );

  // A route wins over a click handler: with both, the row is a link and the handler runs on the
  // way.
  if (to) {
    const follow = (event: MouseEvent<HTMLAnchorElement>) => {
      // If the browser followed the hash itself, the new history entry would lack the depth that
      // navigate stores and goBack reads.
      event.preventDefault();
      // Runs before the route changes, so the handler still sees the old page.
      onClick?.(event);
      navigate(to);
    };
    return (
      <a
        className={names}
        href={`#${to}`}
        aria-current={active ? 'page' : undefined}
        onClick={follow}
        {...rest}
      >
        {content}
      </a>
    );
  }
  // The explicit button type keeps a row inside a form from submitting it.
  if (onClick) {
    return (
      <button type="button" className={names} onClick={onClick} {...rest}>
        {content}
      </button>
    );
  }
  return (
    <div className={names} {...rest}>
      {content}
    </div>
  );
}

export interface ListProps extends ComponentProps<'div'> {
  /** Puts the rows on a card. */
  card?: boolean;
}

export function List({ card, className, ...rest }: ListProps) {
  const names = classNames('qn-list', className);
  return card ? (
    <Card padding="flush" className={names} {...rest} />
  ) : (
    <div className={names} {...rest} />
  );
}
