/*
 * Turns the listener's yes or no into running or dropping the actions that wait for an answer.
 * Both tools pick their targets through one lookup, which keeps only actions that were read out
 * and that were already waiting when the turn began. Approving also needs a listener's turn, the
 * very first step and words that pass the yes test against the targets' summaries; then the
 * actions go to runAction one by one. Dropping needs only a listener's turn and a target. A failed
 * condition comes back as a refusal, whose text tells the model what to do next.
 */
import type { ToolArgs } from '@/core/brains';
import { readYesNo, type ServerAction } from '@/core/radio';
import { isQuestion, outsideText, stripInvisible } from '@/core/text';
import { cancelAction, heardQuestions, pendingActions } from '../actions';
import {
  isListenerTurn,
  refusal,
  type Tool,
  type ToolCallContext,
  type ToolResult,
} from '../types';
import { argText, matchWords } from '../words';
import { available } from './availability';
import { runAction } from './outsideWrite';
import { textParameters } from './parameters';

/**
 * One answer reaches at most this many actions. The cut comes after the filter on waitingIds, so
 * actions that are filtered out don't use up a place.
 */
const atOnce = 3;

/**
 * What a yes or a no is about: the question that was read out last, or an older one that the brain
 * names. What the listener never heard waits for a tap.
 */
async function waitingTargets(args: ToolArgs, { waitingIds }: ToolCallContext) {
  const { ids, older } = await heardQuestions();
  const id = argText(args.action_id, 60);
  // An id from the latest question stands for everything asked in it, just as no id does. An older
  // id selects that one action alone, and an unknown id selects nothing, which ends in "nothing is
  // waiting".
  const meant = !id || ids.includes(id) ? ids : older.includes(id) ? [id] : [];
  // What was asked since the turn began can't be what they answer.
  return pendingActions(meant.filter((one) => waitingIds.includes(one)).slice(0, atOnce));
}

const plainYes = '(?:yes|yeah|yea|yep|yup|go ahead|go for it|do it|please do|confirm)';
const softYes =
  "(?:sure|okay|ok|alright|all right|confirmed|sounds good|absolutely|definitely|of course|correct|that's right|perfect)";
const interjections = '(?:(?:oh|um|uh|well)\\b[ ,]*)*';
/**
 * Anchored at the start and closed by a word boundary: "um, well, yes" opens with a yes,
 * "yesterday" does not.
 */
const opensWith = (words: string) => new RegExp(`^${interjections}${words}\\b`);
/** "Yes, what's on Friday?" answers something else. */
const asksOn = new RegExp(
  `^${interjections}${plainYes}\\b[ ,]*(?:(?:so|but|and)\\b[ ,]*)*(?:what|who|when|where|why|how|which)(?:'s|'re)?\\b`,
);
/**
 * Tested on the first clause only: "yes, but later" is caught by "but", while in "yes, and cancel
 * the other" the clause ends before "and", so "cancel" is not seen.
 */
const refuses =
  /\b(?:no|nope|nah|not|don't|do not|never|cancel|stop|wait|hold on|hang on|instead|but|change|actually|rather|later|undo)\b/;
const firstClause = /^.*?(?=[.!?;]|,? ?\band\b|$)/;
/** Beside a soft yes these ask for nothing else. */
const yesFillers = new Set(
  matchWords(
    `yes yeah yep sure okay ok alright right go ahead do it please thanks thank you both all of them that one
perfect great absolutely definitely course correct sounds good confirmed confirm`,
  ),
);

/**
 * Whether the listener's words are a yes to what waits. "Okay, tell me about Friday" opens like one:
 * a soft word counts only when nothing follows that is about something else.
 */
export function isListenerYes(words: string, summaries: readonly string[]): boolean {
  // The patterns are lower case with straight apostrophes, and the word count splits on single
  // spaces, so all of this has to come before any test.
  const said = stripInvisible(words)
    .toLowerCase()
    .replace(/[‘’]/g, "'")
    .replace(/\s+/g, ' ')
    .trim();
  const plain = readYesNo(said);
  // A clear yes or no from readYesNo is final. The rules below judge only what it calls "other".
  if (plain !== 'other') return plain === 'yes';
  if (!said || said.endsWith('?') || isQuestion(said)) return false;
  const [clause = ''] = firstClause.exec(said) ?? [];
  if (refuses.test(clause) || clause.split(' ').length > 8) return false;
  if (opensWith(plainYes).test(clause)) return !asksOn.test(clause);
  if (!opensWith(softYes).test(clause)) return false;
  // A soft yes may also name what waits: with "dentist" in a summary, "okay, dentist" passes. One
  // word found in neither set makes it no yes.
  const known = new Set(summaries.flatMap((summary) => matchWords(summary)));
  return matchWords(clause).every((word) => yesFillers.has(word) || known.has(word));
}

const approvalRefused = (error: string) => refusal(error, 'Approval refused');

/**
 * One success is enough for ok; a failed action still shows through its own entry in the results.
 */
const joinResults = (results: readonly ToolResult[]): ToolResult => ({
  ok: results.some(({ ok }) => ok),
  content: { results: results.map(({ content }) => content) },
  what: `Approved ${results.length}`,
  effect: results.flatMap(({ effect }) => effect ?? []),
});

const approveAction: Tool = {
  name: 'approve_action',
  title: 'Do what I said yes to',
  group: 'Approvals',
  kind: 'outside-write',
  firstStepOnly: true,
  policies: [],
  defaultPolicy: 'auto',
  description:
    'The listener just said yes to what is WAITING FOR A YES: call this first, before anything else, and the app does it. Only when their words in this turn are a yes.',
  parameters: textParameters({
    action_id: 'the action_id; optional (default: everything waiting)',
  }),
  available: () => available,
  async run(args, ctx) {
    const { env, said, step, seenResults } = ctx;
    if (!isListenerTurn(env.turn)) {
      return approvalRefused(
        'Only the listener can say yes, in a call, the chat or a call-in. Nothing was approved.',
      );
    }
    // Once a tool result has been seen, the model may be acting on that text instead of the
    // listener's words, so an approval is accepted only before that.
    if (step > 1 || seenResults) {
      return approvalRefused(
        'approve_action only works as the very first thing in a turn, right after the listener said yes. Nothing was approved.',
      );
    }
    const targets = await waitingTargets(args, ctx);
    // The targets are loaded first because their summaries decide whether a soft yes counts. Words
    // that are no yes are refused here even when nothing waits.
    if (
      !isListenerYes(
        said,
        targets.map(({ summary }) => summary),
      )
    ) {
      return approvalRefused(
        "The listener did not say yes in this turn, so nothing was approved. If what is waiting is what they mean, ask them for a yes; if they mean something else (another item, another time), call that change's tool with it.",
      );
    }
    if (targets.length === 0) {
      const error =
        "Nothing is waiting for a yes, so nothing was done. If the listener asked for a change in this conversation, call that change's tool now: the app reads it back and asks them for the yes. Never ask for a yes in your own words.";
      return refusal(error, 'Approval (nothing waiting)');
    }
    const via = env.turn === 'chat' || env.turn === 'call' ? env.turn : 'call-in';
    const results: ToolResult[] = [];
    // Awaited in turn, so an action starts only after the one before it has finished, and the
    // results keep the targets' order.
    for (const action of targets) results.push(await runAction(action, via));
    return joinResults(results);
  },
};

const summaryOf = ({ summary }: ServerAction) => outsideText(summary, 200);

const cancelTool: Tool = {
  name: 'cancel_action',
  title: 'Drop what I said no to',
  group: 'Approvals',
  kind: 'outside-write',
  firstStepOnly: true,
  policies: [],
  defaultPolicy: 'auto',
  description:
    'The listener said no (or changed their mind) about what is WAITING FOR A YES: drop it. Nothing happens.',
  parameters: textParameters({
    action_id: 'the action_id; optional (default: everything waiting)',
  }),
  available: () => available,
  async run(args, ctx) {
    if (!isListenerTurn(ctx.env.turn)) {
      return refusal('Only the listener can say no.', 'Cancel refused');
    }
    const targets = await waitingTargets(args, ctx);
    if (targets.length === 0) return refusal('Nothing is waiting.', 'Cancel (nothing waiting)');
    // Dropped side by side; if one cancellation rejects, the whole run rejects.
    const cancelled = await Promise.all(targets.map(cancelAction));
    return {
      ok: true,
      content: { status: 'dropped', what: cancelled.map(summaryOf) },
      what: `Dropped ${cancelled.length}`,
      effect: cancelled.map((action) => ({ kind: 'cancelled', action })),
    };
  },
};

export const approvalTools: readonly Tool[] = [approveAction, cancelTool];
