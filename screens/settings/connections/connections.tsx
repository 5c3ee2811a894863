/*
 * Puts the connection cards on one page, after a link to the page about what the hosts can see.
 * The cards get no props: each finds its own data. Nothing is drawn until the settings store is
 * ready, so no card starts from settings that are not loaded yet.
 */
import { useRef } from 'react';
import { settingsStore } from '@/stores';
import { CardLink } from '../cardLink';
import { AiAppsCard } from './aiAppsCard';
import { CalendarLinksCard } from './calendarLinksCard';
import { CanDoCard } from './canDoCard';
import { GoogleCard } from './googleCard';
import { ImapCard } from './imapCard';
import { NewsCard } from './newsCard';
import { NotionCard } from './notionCard';
import { useShownCard } from './shownCard';
import { WeatherCard } from './weatherCard';
import './connections.css';

/** What the hosts may read and do outside the radio. */
export function Connections() {
  const ready = settingsStore((state) => state.ready);
  const page = useRef<HTMLDivElement>(null);
  // Called before the early return, because hooks must run on every render in the same order. It
  // is told about `ready` since the ref is still empty while nothing is drawn.
  useShownCard(page, ready);
  if (!ready) return null;
  return (
    <div ref={page} className="qn-connections">
      <CardLink
        to="/settings/hosts-see"
        icon="eye"
        title="What your hosts can see"
        status="Everything they know about your day right now, source by source"
      />
      <CanDoCard />
      <GoogleCard />
      <CalendarLinksCard />
      <ImapCard />
      <NotionCard />
      <NewsCard />
      <WeatherCard />
      <AiAppsCard />
    </div>
  );
}
