import { unsubscribeLater } from './listen';
import { appPlugin, isNative } from './shell';

/** Calls the handler each time the phone's app returns to the foreground; elsewhere never. */
export const onAppResume = (handler: () => void): (() => void) =>
  unsubscribeLater(appPlugin?.addListener('resume', handler));

/** Calls the handler when the listener comes back to the app, in every shell. */
export function onAppWake(handler: () => void): () => void {
  if (isNative) return onAppResume(handler);
  if (typeof document === 'undefined') return () => {};
  const look = () => document.visibilityState === 'visible' && handler();
  document.addEventListener('visibilitychange', look);
  return () => document.removeEventListener('visibilitychange', look);
}
