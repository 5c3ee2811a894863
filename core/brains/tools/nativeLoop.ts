/*
 * Runs the step loop for a brain with its own tool calls: ask, run the calls through the shared
 * `AgentRun`, add the results to the conversation and ask again. A reply without calls ends the
 * run. The last step offers no tools and folds the earlier results into one user message. Step
 * count, calls and thoughts live on the run, so a JSON loop that takes over can continue from
 * them.
 */
import { askBrainWithTools } from '../ask';
import type { BrainMessage, ToolCall } from '../types';
import { parseAgentReply } from './jsonReply';
import { type AgentRun, withTimeLimit } from './run';
import type { AgentResult } from './types';

/** The last request: without tools some servers refuse a conversation that holds tool calls. */
function answerNowMessages(user: string, messages: readonly BrainMessage[]): BrainMessage[] {
  // Tool messages carry only the call's id, so the name is looked up from the assistant turns that
  // made the calls.
  const names = new Map(
    messages.flatMap(({ toolCalls = [] }) => toolCalls.map(({ id, name }) => [id, name])),
  );
  const found = messages
    .filter(({ role }) => role === 'tool')
    .map(({ toolCallId = '', content }) => `- ${names.get(toolCallId)}: ${content}`);
  const content =
    found.length > 0
      ? `${user}\n\nWHAT YOUR LOOKUPS FOUND:\n${found.join('\n')}\n\nAnswer now with what you found (no more lookups).`
      : `${user}\n\nAnswer now.`;
  return [{ role: 'user', content }];
}

/** Lets a brain call tools in its own way, step by step up to its answer. */
export async function runNativeTools(run: AgentRun): Promise<AgentResult> {
  const { options } = run;
  const { brain, system, user } = options;
  const messages: BrainMessage[] = [{ role: 'user', content: user }];

  for (; run.step <= options.maxSteps; run.step++) {
    const isLast = run.isLastStep();
    const reply = await askBrainWithTools(
      brain,
      {
        system,
        messages: isLast ? answerNowMessages(user, messages) : messages,
        maxTokens: run.maxTokens,
        json: options.answer === 'json',
        ...(!isLast && { tools: run.offeredSpecs }),
      },
      withTimeLimit(options),
    );
    if (reply.thought) run.thoughts.push(reply.thought);
    const text = reply.text.trim();

    // Calls made on the last step are ignored, as no later step could read their results; empty
    // text then throws.
    let calls: ToolCall[] = isLast ? [] : reply.toolCalls;
    if (calls.length > 0 && text) options.onInterim?.(text);
    // Some brains write a call as text. It gets a made-up id, `json_2` in step 2, so that its
    // result can be paired with it like a native one.
    if (calls.length === 0 && !isLast) {
      const written = parseAgentReply(text, { quotes: run.seenOutside });
      if ('tool' in written) {
        calls = [{ id: `json_${run.step}`, name: written.tool, args: written.args }];
      }
    }
    if (calls.length === 0) {
      if (!text) throw new Error('The brain gave an empty answer');
      return run.finish('native', text);
    }

    const results = await run.callAll(calls);
    messages.push(
      { role: 'assistant', content: text, toolCalls: calls },
      ...calls.map(({ id }, i): BrainMessage => {
        // Results are matched to calls by index, so `callAll` has to keep their order.
        return { role: 'tool', toolCallId: id, content: results[i]?.content ?? '' };
      }),
    );
    const names = calls.map(({ name }) => name);
    const oks = results.map(({ ok }) => ok);
    if (options.stopAfter?.(names, text, oks)) return run.finish('native', text);
  }
  // Reached only if the loop never starts, as with `maxSteps` 0: the last step either returns or
  // throws.
  throw new Error('No answer within the step limit');
}
