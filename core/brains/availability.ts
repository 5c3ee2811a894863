/*
 * Judges from the state already held in serverClient whether a brain can be used, without a
 * request of its own. One function returns the reason as text, which lets a caller skip a fallback
 * and say why; the other throws it as a ProviderError.
 */
import type { Brain } from '@/core/db';
import { isDesktop } from '@/core/platform';
import { isOnlineEdition, ProviderError, serverClient } from '@/core/server';
import { isScripted } from './resolve';

/** Why a brain cannot answer on this device, as far as the device knows without asking. */
export function brainUnavailableReason(brain: Brain): string | undefined {
  if (isScripted(brain)) return undefined;
  const { config, signedIn, available } = serverClient;
  switch (brain.kind) {
    case 'connector':
      return `${brain.name} sends notes; it does not answer`;
    case 'tembrel':
      // While no config is known the edition can't be judged, so the check moves on to the
      // sign-in.
      if (config && !isOnlineEdition()) return 'Tembrel AI is only on the Tembrel online service';
      if (!signedIn) return 'Tembrel AI needs you signed in to Tembrel';
      if (available) return undefined;
      return 'Tembrel AI runs through the Tembrel server, which is not reachable right now';
    case 'chatgpt':
      // The desktop app needs neither sign-in nor server for this kind.
      if (isDesktop) return undefined;
      if (!signedIn) return 'Your ChatGPT plan needs you signed in to your Tembrel server';
      if (available) return undefined;
      return 'Your ChatGPT plan runs through your Tembrel server, which is not reachable right now';
    default:
      return undefined;
  }
}

/** Fails with what the listener can do when the account server cannot run this brain. */
export function requireServerBrain(brain: Brain): void {
  const { config, signedIn, available } = serverClient;
  // Throws, so each check below runs only when those above it passed.
  const fail = (message: string) => {
    throw new ProviderError(message);
  };
  if (brain.kind === 'chatgpt' && !signedIn) {
    fail('Your ChatGPT plan runs through your Tembrel server. Sign in to it in Settings, Account.');
  }
  // Only an explicit false stops here; a missing config or field lets the brain through to the
  // next checks.
  if (brain.kind === 'chatgpt' && config?.chatgptPlan === false) {
    fail(
      'Your ChatGPT plan runs in the Tembrel desktop app. Open this brain there once (or pick that computer under Runs on) to use it from this device.',
    );
  }
  if (brain.kind === 'tembrel' && !signedIn) fail('Tembrel AI needs you signed in to Tembrel.');
  if (!available) {
    fail(`${brain.name} runs through your Tembrel server, which is not reachable`);
  }
}
