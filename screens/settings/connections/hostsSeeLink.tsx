/*
 * Draws a card that is one large link to /settings/hosts-see, with an icon, a title and a status
 * line; it takes no props and keeps no state.
 */
import { Icon, Link } from '@/components';

export const HostsSeeLink = () => (
  <Link to="/settings/hosts-see" className="qn-card qn-card--normal qn-card--interactive">
    <span className="qn-account-card__head">
      <span className="qn-account-card__tile qn-account-card__tile--signal">
        <Icon name="eye" size={20} />
      </span>
      <span className="qn-account-card__title">What your hosts can see</span>
      <Icon name="chevron-right" size={18} />
      <span className="qn-account-card__status">
        Everything they know about your day right now, source by source
      </span>
    </span>
  </Link>
);
