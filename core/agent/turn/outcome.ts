/*
 * Turns what a turn's tools did into one outcome: the words the app speaks, the facts the hosts
 * are told, and the action or pair of actions a yes would settle. Effects are first sorted by
 * kind, then laid out as pairs of line and fact in speaking order, and finally joined. The
 * question comes after all reports, so that a yes or no answers it and nothing else.
 */
import type { Effect, ServerAction } from '@/core/radio';
import { outsideText } from '@/core/text';
import { doneLine, failedLine, googleTimeZone, readBackLine } from '../actions';
import type { ToolEffect } from '../types';

/** Two questions as one, which a single yes or no answers. */
function doubleReadBack(first: ServerAction, second: ServerAction, calendarZone?: string): string {
  // These patterns depend on the exact wording of readBackLine: if its opening or closing changes,
  // the old phrases stay inside the joint question.
  const plain = (action: ServerAction) =>
    readBackLine(action, calendarZone)
      .replace(/^Just to check: /, '')
      .replace(/ Should I go ahead\? Just say yes or no\.$/, '');
  return `Just to check: ${plain(first)} And: ${plain(second)} Should I go ahead with both? Just say yes or no.`;
}

/** What the app itself says of a turn's tools, and what the hosts are told; nothing when they need no words. */
export async function toolTurnOutcome(effects: readonly ToolEffect[]): Promise<Effect | undefined> {
  const asked: ServerAction[] = [];
  const ran: ServerAction[] = [];
  const said: { line: string; fact: string }[] = [];
  let cancelled = false;
  for (const effect of effects) {
    if (effect.kind === 'asked') asked.push(effect.action);
    else if (effect.kind === 'ran') ran.push(effect.action);
    else if (effect.kind === 'said') said.push(effect);
    else if (effect.kind === 'cancelled') cancelled = true;
  }
  // Kinds such as `changed` or `song` are passed over by the sorting, so a turn with nothing else
  // ends here.
  if (!asked.length && !ran.length && !said.length && !cancelled) return undefined;

  const addsEvent = [...asked, ...ran].some(({ type }) => type === 'calendar.add');
  // A failed zone lookup must not cost the listener the whole outcome; the lines are then made
  // without a zone.
  const zone = addsEvent ? await googleTimeZone().catch(() => undefined) : undefined;
  const summary = (action: ServerAction) => outsideText(action.summary, 200);
  const isDone = ({ status }: ServerAction) => status === 'done';
  const [first, second] = asked;
  const question =
    first && (second ? doubleReadBack(first, second, zone) : readBackLine(first, zone));
  const told = [
    ...ran.map((action) =>
      isDone(action)
        ? { line: doneLine(action, zone), fact: `ACTION DONE: ${summary(action)}` }
        : {
            line: failedLine(action),
            fact: `ACTION FAILED, nothing changed: ${summary(action)}`,
          },
    ),
    ...(cancelled
      ? [
          {
            line: 'Okay, I will leave that alone.',
            fact: 'ACTION: the listener said no, so nothing was done.',
          },
        ]
      : []),
    ...said,
    ...(question ? [{ line: question, fact: '' }] : []),
    ...asked.map((action) => ({
      line: '',
      fact: `ACTION WAITING FOR A YES (not done): ${summary(action)}`,
    })),
  ];
  // Dropping empty texts lets an entry count on one side only: the question is spoken but adds no
  // fact, a waiting action adds a fact but no words.
  const join = (texts: string[]) => texts.filter(Boolean).join(' ');
  return {
    kind: kindOf(),
    line: join(told.map(({ line }) => line)),
    fact: join(told.map(({ fact }) => fact)),
    action: first ?? ran[0],
    ...(second && { asks: asked.slice(0, 2).map(({ id }) => id) }),
  };

  // A waiting question outranks what ran: one action done and one asked gives `asked`. Among
  // several that ran, one success is enough for `done`. What remains for `held` is a turn with
  // only `said` effects.
  function kindOf(): Effect['kind'] {
    if (first) return 'asked';
    if (ran.length > 0) return ran.some(isDone) ? 'done' : 'failed';
    return cancelled ? 'cancelled' : 'held';
  }
}
