import { type ReactNode, useRef } from 'react';
import { Button, classNames, Icon, type IconName, useKeptFocus } from '@/components';
import './questionCard.css';

interface QuestionCardProps {
  /** Names the card. */
  label: string;
  /** Names the question, for whoever looks for it. */
  id: string;
  icon: IconName;
  eyebrow: string;
  summary: string;
  /** Who will see what a yes does. */
  seenBy: 'you' | 'others';
  seenByText: string;
  /** More about it. */
  notes?: ReactNode;
  /** What stands beside the answers. Without it there is nothing left to answer. */
  waiting?: ReactNode;
  /** The answer whose request is on its way. */
  busy?: 'yes' | 'no';
  onAnswer(yes: boolean): void;
  className?: string;
  /** What came of it. */
  children?: ReactNode;
}

/** Something the hosts would do, with a yes and a no. */
export function QuestionCard({
  label,
  id,
  icon,
  eyebrow,
  summary,
  seenBy,
  seenByText,
  notes,
  waiting,
  busy,
  onAnswer,
  className,
  children,
}: QuestionCardProps) {
  const card = useRef<HTMLElement>(null);
  useKeptFocus(card, '.qn-question__buttons');
  return (
    <section
      ref={card}
      className={classNames('qn-question', waiting !== undefined && 'qn-question--open', className)}
      aria-label={label}
      data-question={id}
      tabIndex={-1}
    >
      <Icon name={icon} className="qn-question__icon" />
      <div className="qn-question__text">
        <small>{eyebrow}</small>
        <p className="qn-question__summary">{summary}</p>
        {notes}
        <p className="qn-question__seen">
          <Icon name={seenBy === 'you' ? 'lock' : 'users'} size={14} />
          {seenByText}
        </p>
      </div>
      {waiting !== undefined && (
        <div className="qn-question__buttons">
          <span className="qn-question__waiting">{waiting}</span>
          <Button
            icon="close"
            loading={busy === 'no'}
            disabled={busy === 'yes'}
            aria-label={`No: ${summary}`}
            onClick={() => onAnswer(false)}
          >
            No
          </Button>
          <Button
            variant="primary"
            icon="check"
            loading={busy === 'yes'}
            disabled={busy === 'no'}
            aria-label={`Yes: ${summary}`}
            onClick={() => onAnswer(true)}
          >
            Yes
          </Button>
        </div>
      )}
      {children}
    </section>
  );
}

interface OutcomeProps {
  tone?: 'ok' | 'danger';
  children: ReactNode;
}

/** What came of the question. It may come by itself, so it keeps still. */
export function Outcome({ tone, children }: OutcomeProps) {
  return (
    <p
      className={classNames('qn-question__outcome', tone && `qn-question__outcome--${tone}`)}
      role="status"
    >
      {tone && <Icon name={tone === 'ok' ? 'circle-check' : 'circle-alert'} size={18} />}
      {children}
    </p>
  );
}
