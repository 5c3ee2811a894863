import type { Effect } from './types';

export const quickAnswersHeading =
  'QUICK ANSWERS (the listener tapped these on the screen since the last break; only Your list changed, nothing was sent to anyone):';

export const quickAnswersRule =
  'QUICK ANSWERS are settled: never ask about them again or bring them up as something to do. You may thank the listener or say a few words about one of them ("got it, the electric bill is ticked off"), once, or leave them be.';

const unsettled =
  'Nothing has happened yet: the listener has not said yes. Do not say it is done, added, booked, covered or taken care of, and do not promise it. ';
const undone = 'Nothing was done. Do not say or hint that it happened. ';
const settled = ['done', 'added', 'closed'];

/** Tells a brain to leave the app's own sentence to the app. */
export function actionLineTask(effect: Effect): string {
  const state = effect.kind === 'asked' ? unsettled : settled.includes(effect.kind) ? '' : undone;
  return `The app itself says this line, word for word, right after your lines (the first host's voice): "${effect.line}" So never say it yourself: do not copy it, do not say it in other words, do not repeat its details and do not ask its question. ${state}Before it, react to the call in one short natural line that does not contradict it.`;
}
