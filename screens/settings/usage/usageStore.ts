import { useEffect } from 'react';
import type { Time } from '@/core/db';
import { createStore } from '@/core/flow';
import { onAppWake } from '@/core/platform';
import { type AccountSession, apiRequest, isOnlineEdition, serverClient } from '@/core/server';
import { sessionStore } from '@/stores';

/** What the online service includes, in the order it is listed; "lite" are the backup voices. */
export const usageCategories = ['brain', 'voice', 'premium', 'lite', 'decision'] as const;
export type UsageCategory = (typeof usageCategories)[number];

export interface UsageReading {
  /** "reached" when used up, "near" from 80 %, "off" for what the account doesn't have. */
  state: string;
  percent: number;
  /** Of listening. */
  hoursLeft?: number;
  hoursTotal?: number;
}

export interface UsageStatus {
  meters: Partial<Record<UsageCategory, UsageReading>>;
  /** The service's AI rests for everyone today. */
  paused?: boolean;
  renewsAt?: Time;
}

const refreshMs = 5 * 60_000;

/** What the account has used this month, as far as this device heard. */
export const usageStore = createStore<{ usage?: UsageStatus }>(() => ({}));

let asking: AccountSession | undefined;
let watching = false;

export async function refreshUsage(): Promise<void> {
  const { available, session } = serverClient;
  if (!isOnlineEdition() || !available || !session?.user.emailVerified) {
    usageStore.setState({ usage: undefined });
    return;
  }
  // Coming back to the app is told in several ways at once.
  if (asking === session) return;
  asking = session;
  try {
    const { meters = {}, ...rest } = await apiRequest<UsageStatus>('GET', '/api/usage');
    if (session === serverClient.session) usageStore.setState({ usage: { meters, ...rest } });
  } catch (error) {
    console.warn('[tembrel] usage', error);
  } finally {
    if (asking === session) asking = undefined;
  }
}

function watchUsage(): void {
  if (watching) return;
  watching = true;
  const refresh = () => void refreshUsage();
  sessionStore.subscribe((now, before) => {
    const same =
      now.session === before.session &&
      now.available === before.available &&
      now.config === before.config;
    if (!same) refresh();
  });
  window.addEventListener('focus', refresh);
  onAppWake(refresh);
  setInterval(refresh, refreshMs);
  refresh();
}

/** The first one who shows the usage has it kept up to date. */
export function useUsage(): UsageStatus | undefined {
  useEffect(watchUsage, []);
  return usageStore(({ usage }) => usage);
}
