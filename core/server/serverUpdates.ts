import type { Time } from '@/core/db';
import { apiRequest, isOnlineEdition, serverClient } from './account';

/** What a listener's own server knows of its versions. */
export interface ServerUpdateInfo {
  /** The version it runs. */
  current: string;
  /** Whether it looks for newer ones by itself. */
  enabled: boolean;
  available: boolean;
  checkedAt?: Time;
  /** How its last look failed. */
  error?: string;
  latest?: {
    version: string;
    name?: string;
    publishedAt?: Time | string;
    /** The release's page. */
    url?: string;
    /** In Markdown. */
    notes?: string;
  };
  /** Where its code lies, such as "owner/name". */
  repo?: string;
}

/** Updates concern whoever runs the server, while it answers. */
export const serverUpdatesApply = (): boolean =>
  !isOnlineEdition() && serverClient.available && serverClient.session?.user.serverOwner === true;

const checkTimeoutMs = 45_000;

export const serverUpdateClient = {
  get: () => apiRequest<ServerUpdateInfo>('GET', '/api/server/update'),
  /** The server asks for newer versions now, which it does on the internet. */
  check: () =>
    apiRequest<ServerUpdateInfo>('POST', '/api/server/update/check', undefined, {
      timeoutMs: checkTimeoutMs,
    }),
};
