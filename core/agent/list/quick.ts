/*
 * Creates the app's one shared set of cards and exposes part of it on `window`.
 */
import { QuickCards } from './quickCards';

/** The app's quick-answer cards. */
export const quick = new QuickCards();

// Without a window, as on a server, this is skipped.
if (typeof window !== 'undefined') {
  const { state, answer, undo, facts } = quick;
  window.__tembrel = { ...window.__tembrel, quick: { state, answer, undo, facts } };
}
