import type { ReactNode } from 'react';
import type { IconName } from '@/components';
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
export const ServiceHero = ({
  art,
  icon = 'album',
  kicker,
  title,
  meta,
  children,
}: ServiceHeroProps) => (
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
