import type { ReactNode } from 'react';
import { BareBackdrop, LogoMark } from '@/components';
import { StepHead } from './stepHead';
import './onboarding.css';

interface StageProps {
  title: string;
  lead: ReactNode;
  children: ReactNode;
}

/** The station's mark with its waves, over what this is about and what can be done. */
export function Stage({ title, lead, children }: StageProps) {
  return (
    <div className="qn-welcome__stage">
      <span className="qn-welcome__source">
        <BareBackdrop />
        <LogoMark size={52} />
      </span>
      <StepHead title={title}>{lead}</StepHead>
      {children}
    </div>
  );
}
