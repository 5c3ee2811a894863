import type { Brain } from '@/core/db';
import { isDesktop } from '@/core/platform';
import { isTimeout, myDeviceId, ProviderError, serverClient } from '@/core/server';
import { type ChatgptPlace, chatgptPlaceFor } from './chatgpt';
import { isPlaced } from './placement';

/** The road of a request: this computer's helper, another computer, the account server, or none. */
export function roadOf(brain: Brain): ChatgptPlace | 'direct' {
  if (brain.kind === 'chatgpt') {
    return chatgptPlaceFor(brain, {
      me: myDeviceId(),
      desktop: isDesktop,
      serverPlan: serverClient.config?.chatgptPlan !== false,
    });
  }
  const asksServer = brain.transport === 'server' && !isPlaced('brain', brain);
  return brain.kind === 'tembrel' || asksServer ? 'server' : 'direct';
}

/** The account server answers only for brains that say so, whatever the record's own road is. */
export const forServer = (brain: Brain): Brain => ({ ...brain, transport: 'server' });

/** A limit that passes in the middle of a reply ends it with the platform's own words. */
export function timeoutInWords(error: unknown): unknown {
  return isTimeout(error) ? new ProviderError('The provider took too long to answer') : error;
}
