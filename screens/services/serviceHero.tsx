import { type ReactNode, useEffect } from 'react';
import { type IconName, rescueFocus } from '@/components';
import { ServiceArt } from './serviceArt';

interface ServiceHeroProps {
  art?: string;
  /** In place of a picture. */
  icon?: IconName;
  kicker: string;
  title: string;
  meta?: string;
  children?: ReactNode;
}

/** What a playlist, an album or an artist of a service is. */
export function ServiceHero({
  art,
  icon = 'album',
  kicker,
  title,
  meta,
  children,
}: ServiceHeroProps) {
  // Its heading is the page's, and comes once the server has answered.
  useEffect(rescueFocus, []);
  return (
    <header className="qn-service-hero">
      <ServiceArt src={art} icon={icon} size={96} />
      <div>
        <small>{kicker}</small>
        <h1>{title}</h1>
        {meta && <small>{meta}</small>}
      </div>
      {children && <div className="qn-service-hero__actions">{children}</div>}
    </header>
  );
}
