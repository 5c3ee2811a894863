import { createStore } from '@/core/flow';

type Reason = 'setup' | 'new' | 'start-over';

export interface ShownRecoveryKey {
  key: string;
  reason: Reason;
  at: number;
}

/** The recovery key that waits to be written down. It is kept nowhere else. */
export const recoveryKeyStore = createStore<{ shown?: ShownRecoveryKey }>(() => ({}));

export const showRecoveryKey = (key: string, reason: Reason): void =>
  recoveryKeyStore.setState({ shown: { key, reason, at: Date.now() } });
