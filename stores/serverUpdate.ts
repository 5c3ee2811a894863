import type { Time } from '@/core/db';
import { createStore } from '@/core/flow';
import {
  ApiError,
  type ServerUpdateInfo,
  serverClient,
  serverUpdateClient,
  serverUpdatesApply,
} from '@/core/server';
import { hourMs } from '@/core/text';
import { sessionStore } from './session';

export interface ServerUpdateState {
  /** The server and user that `info` was read for. */
  key?: string;
  at?: Time;
  info?: ServerUpdateInfo;
  loading: boolean;
  checking: boolean;
  /** The version the listener does not want to hear of any more. */
  dismissed: string;
}

const dismissedKey = 'tembrel.serverUpdate.dismissed';

export const serverUpdateStore = createStore<ServerUpdateState>(() => ({
  loading: false,
  checking: false,
  dismissed: storedDismissal(),
}));

function storedDismissal(): string {
  try {
    return localStorage.getItem(dismissedKey) ?? '';
  } catch {
    return '';
  }
}

const presentKey = (): string => `${serverClient.baseUrl}|${serverClient.session?.user.id ?? ''}`;

/** What the present server said to the present user. */
export function useServerUpdate(): ServerUpdateInfo | undefined {
  const key = sessionStore(presentKey);
  return serverUpdateStore((state) => (state.key === key ? state.info : undefined));
}

/** Asks at most once an hour, unless forced. */
export async function loadServerUpdate(force = false): Promise<void> {
  const key = presentKey();
  const { loading, at = 0, key: known, info } = serverUpdateStore.getState();
  const isFresh = info !== undefined && known === key && Date.now() - at < hourMs;
  if (!serverUpdatesApply() || loading || (isFresh && !force)) return;
  serverUpdateStore.setState({ loading: true });
  try {
    keep(key, await serverUpdateClient.get());
  } catch (error) {
    console.warn('[tembrel] server update', error);
  } finally {
    serverUpdateStore.setState({ loading: false });
  }
}

/** Resolves to what went wrong, in words for the listener. */
export async function checkServerUpdate(): Promise<string | undefined> {
  const key = presentKey();
  serverUpdateStore.setState({ checking: true });
  try {
    const info = await serverUpdateClient.check();
    keep(key, info);
    return info.error || undefined;
  } catch (error) {
    if (error instanceof ApiError && (error.status === 429 || error.status === 409))
      return error.message;
    return 'The server did not answer. Try again in a moment.';
  } finally {
    serverUpdateStore.setState({ checking: false });
  }
}

const keep = (key: string, info: ServerUpdateInfo) =>
  serverUpdateStore.setState({ key, info, at: Date.now() });

export function dismissServerUpdate(version: string): void {
  serverUpdateStore.setState({ dismissed: version });
  try {
    localStorage.setItem(dismissedKey, version);
  } catch {
    // It comes back at the next start.
  }
}
