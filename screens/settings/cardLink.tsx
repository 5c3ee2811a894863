/*
 * Draws a whole card as one link, with icon, title, chevron and a status line, so that a press
 * anywhere on it leads to `to`; the status is plain text which the caller works out.
 */
import { Icon, type IconName, Link } from '@/components';

interface CardLinkProps {
  to: string;
  icon: IconName;
  title: string;
  status: string;
}

/** Leads from one settings page to another that belongs to it. */
export const CardLink = ({ to, icon, title, status }: CardLinkProps) => (
  <Link to={to} className="qn-card qn-card--normal qn-card--interactive">
    <span className="qn-account-card__head">
      <span className="qn-account-card__tile qn-account-card__tile--signal">
        <Icon name={icon} size={20} />
      </span>
      <span className="qn-account-card__title">{title}</span>
      <Icon name="chevron-right" size={18} />
      <span className="qn-account-card__status">{status}</span>
    </span>
  </Link>
);
