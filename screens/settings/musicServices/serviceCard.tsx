/*
 * Provides the frame that the music service cards share, along with the list, note and description
 * they put inside it. ServiceCard builds the header from its props and leaves the body to the
 * caller. The status is looked up in one table of badges, so the same state has the same words and
 * colour on each card.
 */
import { type ReactNode, useId, useRef } from 'react';
import { Badge, type BadgeProps, Card, classNames, Icon, useKeptFocus } from '@/components';
import type { ServiceKind } from '../../services/kinds';
import { ServiceTile } from '../../services/parts';
import './serviceCard.css';

export type ServiceStatus = 'connected' | 'available' | 'off' | 'attention';

/**
 * The Record type makes the compiler demand an entry here whenever a status is added to the union.
 */
const badges: Record<ServiceStatus, { label: string } & Pick<BadgeProps, 'tone' | 'dot'>> = {
  connected: { label: 'Connected', tone: 'ok', dot: true },
  available: { label: 'Ready', tone: 'ok', dot: true },
  off: { label: 'Not connected', tone: 'neutral' },
  attention: { label: 'Needs setup', tone: 'warm' },
};

interface ServiceCardProps {
  kind?: ServiceKind;
  /** In place of the kind's own. */
  tile?: ReactNode;
  title: string;
  /**
   * Left out, the card shows no badge at all, which suits a service that can't be connected or
   * whose state isn't known yet.
   */
  status?: ServiceStatus;
  statusLine?: ReactNode;
  id?: string;
  children?: ReactNode;
}

/** One music service: how it stands, and the next step. */
export function ServiceCard({
  kind,
  tile,
  title,
  status,
  statusLine,
  id,
  children,
}: ServiceCardProps) {
  // Several of these cards stand on one page, so each heading needs an id of its own for
  // aria-labelledby to name the right section.
  const titleId = useId();
  const badge = status && badges[status];
  const card = useRef<HTMLDivElement>(null);
  // What connects or disconnects a service goes with it.
  useKeptFocus(card, '.qn-service-card__form, .qn-account-actions');
  return (
    <Card ref={card} as="section" id={id} aria-labelledby={titleId} className="qn-service-card">
      <header className="qn-service-card__head">
        {tile ?? (kind && <ServiceTile kind={kind} />)}
        <div>
          <h3 id={titleId}>{title}</h3>
          {statusLine && <p>{statusLine}</p>}
        </div>
        {badge && (
          <Badge tone={badge.tone} dot={badge.dot}>
            {badge.label}
          </Badge>
        )}
      </header>
      {children}
    </Card>
  );
}

/** Each with whether it is supported; it is unless said otherwise. */
type Capability = readonly [text: string, supported?: boolean];

/**
 * React would write data-missing="false" for a plain false, and a CSS selector on the attribute
 * would still match; undefined leaves the attribute out. The text is the key, so it must be unique
 * within a list.
 */
export const ServiceCaps = ({ items }: { items: readonly Capability[] }) => (
  <ul className="qn-service-caps" aria-label="What it can do">
    {items.map(([text, supported = true]) => (
      <li key={text} data-missing={!supported || undefined}>
        <Icon name={supported ? 'check' : 'close'} size={14} />
        {supported ? text : <s>{text}</s>}
      </li>
    ))}
  </ul>
);

/**
 * Warns by default; plain turns it into a neutral remark with the info icon.
 */
export const ServiceNote = ({ plain, children }: { plain?: boolean; children?: ReactNode }) => (
  <p className={classNames('qn-service-note', plain && 'qn-service-note--plain')}>
    <Icon name={plain ? 'info' : 'warning'} size={18} />
    <span>{children}</span>
  </p>
);

export const ServiceDesc = ({ children }: { children?: ReactNode }) => (
  <p className="qn-service-card__desc">{children}</p>
);
