import { CardLink } from '../cardLink';
import { HeadsUpsCard } from './headsUpsCard';
import { ResearchCards } from './researchCards';

/** What the hosts tell of the listener's day, and what they read for it. */
export const HostsSee = () => (
  <>
    <HeadsUpsCard fresh={0} />
    <ResearchCards fresh={0} />
    <CardLink
      to="/settings/connections"
      icon="plug"
      title="Connections"
      status="Calendar, email, weather, news and AI apps"
    />
  </>
);
