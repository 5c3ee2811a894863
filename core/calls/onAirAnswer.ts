/*
 * Lets one host answer a listener who calls in on air, by way of an agent turn with tools.
 * Settings, profile, station context and what is known of the listener are read first and become
 * the prompt. Afterwards the turn's text may become an answer, and the effects of its tools become
 * an action, a song request, a memory change or a Notion write. Undefined means that no host with
 * a brain was found, while an empty outcome means that the turn left nothing to pass on.
 */
import { runAgentTurn, toolTurnOutcome } from '@/core/agent';
import { hostBrainFor, lookupContext } from '@/core/brains';
import { getProfile, getSettings } from '@/core/db';
import { listRule, memoryRule } from '@/core/memory';
import { type AgentPorts, type CallInOutcome, withRequest } from '@/core/radio';
import { callInPrompt } from '@/core/research';
import { factsRule, isQuestion, markFacts, outsideText } from '@/core/text';
import { callFacts } from './callFacts';
import { listenerKnowledge } from './callPrompt';
import { readContext } from './context';

/**
 * Counted from before the context is read, so if the reads take 4 s, the turn has 18 s left.
 */
const turnMs = 22_000;
const contextMs = 5_000;
const answerLength = 700;

/** What the first host with a brain does for a listener who calls in on air, and what there is to say. */
export const answerCallIn: AgentPorts['answerCallIn'] = async (
  station,
  said,
  { music, signal, onLookup },
) => {
  // A failed lookup ends like a station without a brain: no answer, and no error for the radio.
  const speaker = await hostBrainFor(station).catch(() => undefined);
  if (!speaker) return undefined;
  const { host, brain } = speaker;
  const startedAt = Date.now();
  // Read side by side because the deadline is already running: the wait is that of the slowest,
  // not the sum.
  const [settings, profile, context, { memories, list }] = await Promise.all([
    getSettings(),
    getProfile(),
    readContext(station, undefined, contextMs),
    listenerKnowledge(said, '', startedAt),
  ]);
  // A name of only spaces counts as missing, so the prompt always has something to call the
  // listener.
  const name = profile.callMe.trim() || profile.name.trim() || 'the listener';
  const { packet, items = [] } = context ?? {};
  const about = outsideText(packet?.listener.about, 200);
  // Without a packet only the list is left, and without both this is an empty string, which drops
  // the facts from the prompt.
  const facts = [packet && callFacts(packet, items, startedAt, { lastOnAir: false }), list]
    .filter(Boolean)
    .join('\n\n');

  const turn = await runAgentTurn({
    turn: 'call-in',
    brain,
    system: [
      `You are ${host.name}, a host on the radio station ${station.name}. ${name} just called in, live on the air.`,
      'First do what they ask with your tools, or look up what they ask about. Then write what the hosts will say back on air: one to three short plain sentences, true to your tools and the facts. No lists, no markdown, no name labels, no em dashes.',
      'When they only tell you something (news, a shout-out, how their day is going), use no tools and just react to it in one warm line.',
      'Never make up facts, times or names: if you cannot find it, say so plainly. Never read out links, email addresses, phone numbers or codes.',
      memoryRule,
      listRule,
      factsRule,
    ].join('\n'),
    user: [
      `LISTENER: ${name}${about && `. ${about}`}`,
      callInPrompt(host.name, said, items, startedAt, memories).user,
      facts && markFacts(facts),
      `${name.toUpperCase()} SAID ON THE AIR: "${said}"`,
    ]
      .filter(Boolean)
      .join('\n\n'),
    said,
    ctx: await lookupContext(settings, packet ?? {}, host, 'call-in'),
    music,
    maxSteps: 4,
    maxCalls: 5,
    maxTokens: 400,
    deadline: startedAt + turnMs,
    signal,
    onLookup,
  });

  const { calls, effects } = turn;
  // Line breaks become spaces, so a text of nothing but whitespace ends up empty and gives no
  // answer.
  const text = turn.text.replace(/\s+/g, ' ').trim();
  const outcome: CallInOutcome = {};
  // Who only says hello gets a break about their words.
  if (text && (calls.length > 0 || isQuestion(said))) {
    // One tool call is enough to get here, even a failed one. `sources` names only the calls that
    // went well while `lookups` counts them all: three calls with one failure give two sources and
    // 3 lookups.
    outcome.answer = {
      question: said,
      answer: text.slice(0, answerLength),
      found: true,
      sources: calls.filter(({ ok }) => ok).map(({ what }) => what),
      by: 'ai',
      ms: Date.now() - startedAt,
      lookups: calls.length,
    };
  }
  // A failure here costs only the action; the answer above is kept.
  const action = await toolTurnOutcome(effects).catch(() => undefined);
  if (action) outcome.action = action;
  // Several songs are folded into one request, each added to what came before. Of memory changes
  // and Notion writes only the first counts.
  for (const effect of effects) {
    if (effect.kind === 'song') outcome.request = withRequest(outcome.request, effect.request);
    if (effect.kind === 'memory') outcome.memory ??= effect.change;
    if (effect.kind === 'notion') outcome.notion ??= effect.write;
  }
  return outcome;
};
