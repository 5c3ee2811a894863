import type { ReactElement, ReactNode } from 'react';
import { Icon, type IconName } from '@/components';
import './providerEntry.css';

export interface ProviderEntryProps {
  icon: IconName | ReactElement;
  title: string;
  /** In one line. */
  meta?: string;
  onOpen?(): void;
  /** At its end. */
  action?: ReactNode;
  /** Lines below it. */
  children?: ReactNode;
}

/** One provider in a list: pressing it anywhere but on its other controls opens it. */
export function ProviderEntry({ icon, title, meta, onOpen, action, children }: ProviderEntryProps) {
  const Head = onOpen ? 'button' : 'div';
  return (
    <li className="qn-provider">
      <span className="qn-provider__tile">
        {typeof icon === 'string' ? <Icon name={icon} /> : icon}
      </span>
      <Head
        className="qn-provider__head"
        type={onOpen ? 'button' : undefined}
        onClick={onOpen && (() => onOpen())}
      >
        <b>{title}</b>
        {meta && <span className="qn-provider__meta">{meta}</span>}
      </Head>
      {action && <span className="qn-provider__action">{action}</span>}
      <div className="qn-provider__more">{children}</div>
    </li>
  );
}
