/*
 * Lays out the parts of a settings page: a card with a head and free content, a hint line with an
 * icon, and a row for actions. The three hold no state and don't call each other; the caller puts
 * hints and actions into a card as its children.
 */
import type { ReactNode } from 'react';
import { Badge, type BadgeProps } from './badge';
import { Card } from './card';
import { Icon, type IconName } from './icon';
import './accountCard.css';

export interface AccountCardProps {
  icon: IconName;
  /**
   * Ends up in the class name of the icon's tile only; the badge has a tone of its own. A new
   * value needs a matching style.
   */
  tone?: 'neutral' | 'ok' | 'signal' | 'warm';
  title: ReactNode;
  status?: ReactNode;
  badge?: { label: string; tone?: BadgeProps['tone']; dot?: BadgeProps['dot'] };
  id?: string;
  children?: ReactNode;
}

/** A settings card: what it is about, how it stands, and what can be done. */
export function AccountCard({
  icon,
  tone = 'neutral',
  title,
  status,
  badge,
  id,
  children,
}: AccountCardProps) {
  return (
    <Card as="section" id={id} className="qn-account-card">
      <header className="qn-account-card__head">
        <span className={`qn-account-card__tile qn-account-card__tile--${tone}`}>
          <Icon name={icon} size={20} />
        </span>
        <div className="qn-account-card__top">
          <h3 className="qn-account-card__title">{title}</h3>
          {badge && (
            <Badge tone={badge.tone} dot={badge.dot}>
              {badge.label}
            </Badge>
          )}
        </div>
        {status && <p className="qn-account-card__status">{status}</p>}
      </header>
      {children}
    </Card>
  );
}

export interface AccountHintProps {
  icon?: IconName;
  children?: ReactNode;
}

export function AccountHint({ icon = 'info', children }: AccountHintProps) {
  return (
    <p className="qn-account-hint">
      <Icon name={icon} size={16} />
      <span>{children}</span>
    </p>
  );
}

export function AccountActions({ children }: { children?: ReactNode }) {
  return <div className="qn-account-actions">{children}</div>;
}
