/*
 * Runs one chat turn with tools in the OpenAI chat completions format. The history is translated
 * into wire messages, tools are offered only when the request brings some, and the streamed reply
 * is read back into text, tool calls and an optional thought. A server that refuses tools ends the
 * turn with a ToolsUnsupportedError, which a caller can tell from other failures.
 */
import type { Brain } from '@/core/db';
import { charsForTokens } from '@/core/server';
import { type StreamChatOptions, streamChatCompletion } from './compatibleChat';
import { ToolsUnsupportedError } from './errors';
import { stripThinking } from './replyText';
import { readThought, readToolCalls, refusesTools } from './toolCalls';
import type { BrainMessage, BrainRequest, ToolReply } from './types';

function toOpenAiMessages(messages: readonly BrainMessage[]): unknown[] {
  return messages.map(({ role, content, toolCalls, toolCallId }) => {
    if (role === 'tool') return { role, tool_call_id: toolCallId, content };
    if (!toolCalls?.length) return { role, content };
    // Arguments travel as JSON text inside the JSON body. Without the fallback to an empty object,
    // absent arguments would stringify to undefined and the field would vanish from the message.
    const calls = toolCalls.map(({ id, name, args }) => ({
      id,
      type: 'function',
      function: { name, arguments: JSON.stringify(args ?? {}) },
    }));
    return { role, content: content || null, tool_calls: calls };
  });
}

/** The statuses with which servers refuse tools: some call it a fault of their own. */
const refusalStatuses = [400, 404, 422, 500];

export async function openAiToolChat(
  brain: Brain,
  request: BrainRequest,
  options: StreamChatOptions = {},
): Promise<ToolReply> {
  const { system, messages, json, tools = [], maxTokens } = request;
  const offered = tools.length > 0;
  const reply = await streamChatCompletion(
    brain,
    {
      messages: [{ role: 'system', content: system }, ...toOpenAiMessages(messages)],
      ...(offered && {
        tools: tools.map(({ name, description, parameters }) => ({
          type: 'function',
          function: { name, description, parameters },
        })),
        tool_choice: 'auto',
      }),
    },
    {
      ...options,
      // JSON that is cut short is no JSON.
      ...(!json && maxTokens && { replyChars: charsForTokens(maxTokens) }),
      refusal: (error) => {
        // All three conditions must hold. A 500 from a crash that has nothing to do with tools
        // does not become a ToolsUnsupportedError, because its wording does not match.
        if (offered && refusalStatuses.includes(error.status) && refusesTools(error.wording)) {
          throw new ToolsUnsupportedError(error.message, brain);
        }
      },
    },
  );
  const thought = readThought(reply);
  return {
    text: stripThinking(reply.text),
    toolCalls: offered ? readToolCalls(reply.toolCalls) : [],
    ...(thought && { thought }),
  };
}
