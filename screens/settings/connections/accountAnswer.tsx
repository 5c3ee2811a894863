import { type DependencyList, type ReactNode, useState } from 'react';
import {
  AccountActions,
  AccountCard,
  type AccountCardProps,
  Button,
  errorText,
  navigate,
  useAsync,
} from '@/components';
import { sessionStore } from '@/stores';

interface Answer<T> {
  /** The last one that came; a failed question leaves it. */
  data?: T;
  error?: unknown;
}

/** Asks the account server. What it said stays on the screen until it says something else. */
export function useAccountAnswer<T>(ask: () => Promise<T>, deps: DependencyList = []) {
  const { data, error, loading, reload } = useAsync(ask, deps);
  const [last, setLast] = useState<Answer<T>>({});
  const newest = data ?? last.data;
  if (!loading && (error !== last.error || newest !== last.data)) setLast({ data: newest, error });
  return { ...last, loading, reload };
}

interface UnheardProps {
  error: unknown;
  loading: boolean;
  onRetry(): void;
  /** What the listener asks again for. */
  what: string;
  /** What will probably stand here: what lies below should not move for it. */
  room?: 'mailbox' | 'mail-form' | 'notion' | 'no-notion' | 'log';
}

/** Stands where an answer is missing: silence must not read as "not connected". */
export function Unheard({ error, loading, onRetry, what, room }: UnheardProps) {
  if (error === undefined)
    return room && <div className={`qn-connections__room qn-connections__room--${room}`} />;
  return (
    <>
      <p role="status">{errorText(error)}</p>
      <AccountActions>
        <Button loading={loading} aria-label={`Try again: ${what}`} onClick={onRetry}>
          Try again
        </Button>
      </AccountActions>
    </>
  );
}

type UnheardCardProps = Omit<UnheardProps, 'what'> &
  Pick<AccountCardProps, 'icon' | 'id'> & { title: string };

/** A card of which nothing is known yet. */
export const UnheardCard = ({ error, loading, onRetry, room, ...card }: UnheardCardProps) => (
  <AccountCard {...card} status={error === undefined ? 'Checking…' : 'Not checked'}>
    <Unheard {...{ error, loading, onRetry, room }} what={card.title} />
  </AccountCard>
);

interface OwnCardProps extends Pick<AccountCardProps, 'icon' | 'id'> {
  title: string;
  /** What it is for, while nobody is signed in. */
  status: string;
  about?: string;
  /** Drawn anew for each account. */
  children: ReactNode;
}

/** A card whose content belongs to an account. Who is signed out gets the way in. */
export function OwnCard({ children, about, status, ...card }: OwnCardProps) {
  const { ready, session } = sessionStore();
  if (session) return children;
  return (
    <AccountCard {...card} status={ready ? status : 'Checking…'}>
      {about && <p>{about}</p>}
      <AccountActions>
        <Button aria-label={`Sign in: ${card.title}`} onClick={() => navigate('/sign-in')}>
          Sign in
        </Button>
      </AccountActions>
    </AccountCard>
  );
}
