import type { ReplyActivity } from '@/core/server';
import { askBrain } from '../ask';
import type { BrainMessage } from '../types';
import { jsonModePrompt, parseAgentReply } from './jsonReply';
import { type AgentRun, withTimeLimit } from './run';
import type { AgentCall, AgentResult } from './types';

const toolTurn = (tool: string, args: unknown, content: string): BrainMessage[] => [
  { role: 'assistant', content: JSON.stringify({ tool, args }) },
  {
    role: 'user',
    content: `RESULT of ${tool}: ${content}\n\nNext: another lookup, or {"done": ...}.`,
  },
];

/** Asks for JSON and keeps the reasoning that streams past, which the answer does not carry. */
async function askForJson(run: AgentRun, system: string, messages: BrainMessage[]) {
  const { options } = run;
  let text = '';
  let startedAt: number | undefined;
  let ms: number | undefined;
  const activity = (event: ReplyActivity) => {
    if (event.kind === 'reasoning') {
      startedAt ??= Date.now();
      text += event.text;
    } else if (startedAt !== undefined) ms ??= Date.now() - startedAt;
    options.activity?.(event);
  };
  const request = { system, messages, json: true, maxTokens: run.maxTokens };
  const reply = await askBrain(options.brain, request, withTimeLimit(options, activity));
  if (startedAt !== undefined) {
    run.thoughts.push({ text: text.trim(), ms: ms ?? Date.now() - startedAt });
  }
  return reply;
}

/**
 * Lets a brain without tool calls ask for tools in JSON. A run that comes here from native calls
 * goes on from what they found: asking again could write the same note or play the song twice.
 */
export async function runJsonMode(run: AgentRun): Promise<AgentResult> {
  const { options } = run;
  const prompt = jsonModePrompt(run.offeredSpecs, options.answer);
  const system = `${options.system}\n\n${prompt}`;
  const turnsOf = ({ name, args, content }: AgentCall) => toolTurn(name, args, content);
  const messages: BrainMessage[] = [
    { role: 'user', content: options.user },
    ...run.calls.flatMap(turnsOf),
  ];

  for (; run.step <= options.maxSteps; run.step++) {
    const isLast = run.isLastStep();
    if (isLast) {
      const content = 'No more lookups: reply now with {"done": ...}.';
      messages.push({ role: 'user', content });
    }
    const text = await askForJson(run, system, messages);
    const reply = parseAgentReply(text, { quotes: run.seenOutside });
    if (!('tool' in reply)) return run.finish('json', reply.done);
    if (isLast) return run.finish('json', text);

    const { tool, args } = reply;
    options.activity?.({ kind: 'tool', name: tool });
    const [result] = await run.callAll([{ name: tool, args }]);
    if (options.stopAfter?.([tool], '', [result?.ok ?? false])) return run.finish('json', '');
    messages.push(...toolTurn(tool, args, result?.content ?? ''));
  }
  throw new Error('No answer within the step limit');
}
