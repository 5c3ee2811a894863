/*
 * Takes one request of a host's brain to its result. Context, open questions and recent changes
 * are gathered side by side, the tool box and its plan are built from them, and runAgent gets the
 * prompt and the kit. The arrays `effects`, `records` and `calls` live for one turn and are shared
 * by reference, so what the tools did is still known when a run fails. A text that only talks
 * about a confirmation can lead to a second run on the same arrays.
 */
import {
  type AgentCall,
  type AgentOptions,
  type AgentResult,
  joinThoughts,
  type KitEntry,
  runAgent,
  timeLeft,
} from '@/core/brains';
import { withFallback } from '@/core/flow';
import { heardQuestions, listActions, pendingActions } from '../actions';
import { answerPatienceMs, buildToolBox, makeToolEnv } from '../tools/box';
import { changesSince } from '../tools/changeLog';
import { findToolsName, findToolsTool } from '../tools/findTools';
import { toolKit } from '../tools/kit';
import { planToolSpecs } from '../tools/specPlan';
import { isListenerTurn, type ToolCallRecord, type ToolEffect, type TurnContext } from '../types';
import { abilitiesPrompt } from './abilities';
import { changedSinceBlock, latelyBlock, latelyMs, waitingBlock } from './blocks';
import { StopRule } from './stopRule';
import type { AgentTurnRequest, AgentTurnResult } from './types';

/** With less time left a second run could not do anything. */
const nudgeMs = 4_000;

/**
 * Wordings that speak of a confirmation as if it were on its way: "This needs your approval"
 * matches the first one. Straight and curly apostrophes both count.
 */
const claims = [
  /\b(?:needs?|requires?) (?:(?:your|a) )?(?:confirmation|approval|ok|okay|go-ahead|yes)\b/i,
  /\bthe app(?: will|['’]ll) ask\b/i,
  /\bi(?:['’]ll| will) (?:need to )?(?:ask|check with) you (?:first|before)\b/i,
  /\bbefore it(?:['’]?s| is) (?:removed|deleted|added|moved|changed|cancell?ed)\b/i,
];

const nudge = (reply: string) =>
  `[NOTE FROM THE APP: your answer was "${reply.slice(0, 200)}" but you did not call the tool, so no question was read back and nothing can happen. Call the tool for that change NOW: it only prepares the question, the app reads it back and waits for the listener's yes. Do not ask for confirmation in your own words.]`;

const joined = (texts: readonly string[], by: string) => texts.filter(Boolean).join(by);

/** What the server says in time; a listener doesn't wait for the rest. */
const inTime = <Item>(answer: Promise<Item[]>): Promise<Item[]> =>
  withFallback(
    answer.catch(() => []),
    answerPatienceMs,
    [],
  );

/** One answer of a host's brain to what the listener said, with all that its tools did for it. */
export async function runAgentTurn(request: AgentTurnRequest): Promise<AgentTurnResult> {
  // `keep` is changed in place at the end, so only a caller that passes its own array sees the
  // names added to it.
  const { turn, brain, said, heard = said, music, signal, keep = [] } = request;
  const startedAt = Date.now();
  const isLive = isListenerTurn(turn);
  // The inputs with a fallback become an empty list when they fail; a rejection of the context,
  // the facts, the tool environment or the heard questions ends the turn.
  const [ctx, facts, env, pending, latest, changes, heardOnes] = await Promise.all([
    request.ctx,
    request.user,
    makeToolEnv({ turn, ctx: request.ctx, music }),
    isLive ? inTime(pendingActions()) : [],
    inTime(listActions(10)),
    changesSince(startedAt - latelyMs).catch(() => []),
    heardQuestions(),
  ]);
  // What nobody heard can't be meant by a yes: it waits for a tap on its card.
  const waiting = pending.filter(({ id }) => [...heardOnes.ids, ...heardOnes.older].includes(id));
  const box = await buildToolBox(env);
  const plan = planToolSpecs(box, keep);
  signal?.throwIfAborted();

  const effects: ToolEffect[] = [];
  const context: TurnContext = {
    env,
    said,
    heard,
    startedAt,
    waitingIds: waiting.map(({ id }) => id),
    effects,
    questions: { left: 2 },
    signal,
  };
  const records: ToolCallRecord[] = [];
  const calls: AgentCall[] = [];
  const noted = (entry: KitEntry): KitEntry => ({
    ...entry,
    run: async (args, loop) => {
      const result = await entry.run(args, loop);
      // Reached only when the run returned, so a tool that throws leaves no call. The spread
      // result brings the `outside` mark that readOutside looks for.
      calls.push({ name: entry.spec.name, args, ...result });
      return result;
    },
  });
  const kit = toolKit(box, context, plan, records);
  if (plan.deferred.length > 0) kit.push(findToolsTool(plan, box.off));

  const user = joined(
    [
      request.last ? changedSinceBlock(box, request.last) : '',
      latelyBlock(changes, latest, startedAt),
      waitingBlock(waiting, heardOnes.ids),
      facts,
    ],
    '\n\n',
  );
  const { maxSteps, maxCalls, maxTokens, deadline, onLookup, activity, onInterim } = request;
  const stop = new StopRule(said, records);
  const options: AgentOptions = {
    brain,
    system: `${request.system}\n\n${abilitiesPrompt(box, plan)}`,
    user,
    kit: kit.map(noted),
    ctx,
    maxSteps,
    maxCalls,
    maxTokens,
    deadline,
    signal,
    onLookup,
    activity,
    onInterim,
    stopAfter: stop.isDone,
    seenOutside: request.seenOutside,
  };
  const readOutside = () => calls.some(({ outside }) => outside === true);

  // One missing condition is enough to keep the first answer. After "does that need my okay?" the
  // reply "It needs your approval" is a plain answer, so words ending in a question mark bring no
  // second run.
  const needsNudge = ({ text }: AgentResult) =>
    claims.some((claim) => claim.test(text)) &&
    !effects.some(({ kind }) => kind === 'asked') &&
    !/\?\s*$/.test(said) &&
    box.offered.some(({ tool }) => tool.kind === 'outside-write' && tool.group !== 'Approvals') &&
    !signal?.aborted &&
    timeLeft(request) > nudgeMs;

  const answer = async (): Promise<Pick<AgentResult, 'text' | 'thought'>> => {
    const first = await runAgent(options);
    if (!needsNudge(first)) return first;
    // The same kit and context go in again, so effects add up over both runs and the allowance of
    // two questions is not refilled. A search for tools alone does not count as `seenAlready`.
    const second = await runAgent({
      ...options,
      user: `${user}\n\n${nudge(first.text)}`,
      seenAlready: calls.some(({ name }) => name !== findToolsName),
      seenOutside: request.seenOutside || readOutside(),
    });
    const thoughts = [first.thought ?? [], second.thought ?? []].flat();
    return { text: second.text, thought: joinThoughts(thoughts) };
  };
  const { text, thought } = await answer().catch((error) => {
    // What was done can't be told as failed: the listener would ask for it once more.
    if (signal?.aborted || effects.length === 0) throw error;
    // The empty text makes the result fall back on what the records say.
    return { text: '', thought: undefined };
  });

  // A deferred tool that was called joins `keep` once, however often it ran, and the next plan
  // built with that array gets its name.
  const used = new Set(calls.map(({ name }) => name));
  for (const name of used) if (plan.later.has(name) && !keep.includes(name)) keep.push(name);

  return {
    text:
      text.trim() ||
      joined(
        records.map((record) => record.said ?? ''),
        ' ',
      ),
    ...(thought && { thought }),
    effects,
    calls,
    box,
    plan,
    seenOutside: readOutside(),
  };
}
