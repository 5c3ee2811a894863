/*
 * Creates the shared Director and, where there is a window, puts it on `window.__tembrel` beside
 * what is already there.
 */
import { player } from '@/core/player';
import { prepareBreak } from '../prepare/prepareBreak';
import { Director } from './director';

/** The app's one radio. */
export const radio = new Director({ player, prepareBreak });

if (typeof window !== 'undefined') {
  const { agent } = window.__tembrel ?? {};
  window.__tembrel = {
    ...window.__tembrel,
    radio,
    agent: { ...(agent as object), prepareBreak },
  };
}
