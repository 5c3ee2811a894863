/*
 * Asks Claude models through Anthropic's Messages API. Both chat functions go through
 * askAnthropic, which builds the body, posts it and returns the blocks of the reply. One keeps
 * only the text and insists on having some; the other also reads tool calls and turns a refusal of
 * tools into an error of its own. Listing the models is a separate request that shares the address
 * and headers.
 */
import type { Brain } from '@/core/db';
import {
  answerList,
  cutReply,
  joinUrl,
  ProviderError,
  type ProviderOptions,
  providerGetJson,
  providerPostJson,
} from '@/core/server';
import { ToolsUnsupportedError } from './errors';
import { readToolCalls, refusesTools } from './toolCalls';
import type { BrainMessage, BrainRequest, ToolReply } from './types';

const publicAddress = 'https://api.anthropic.com';

/** The service wants a limit with every request; this one is above any answer the hosts ask for. */
const defaultMaxTokens = 4_096;

/**
 * A tool_use comes from the model; its tool_result goes back in a user message, and tool_use_id
 * has to repeat the id of that call.
 */
type Block =
  | { type: 'text'; text: string }
  | { type: 'tool_use'; id: string; name: string; input: unknown }
  | { type: 'tool_result'; tool_use_id?: string; content: string };

interface AnthropicMessage {
  role: 'user' | 'assistant';
  content: string | Block[];
}

const serviceAddress = ({ baseUrl }: Brain, path: string) =>
  joinUrl(baseUrl || publicAddress, path);

/**
 * The API refuses calls made straight from a web page unless the browser-access header is sent.
 */
function anthropicHeaders(brain: Brain): Record<string, string> {
  return {
    'x-api-key': brain.apiKey ?? '',
    'anthropic-version': '2023-06-01',
    'anthropic-dangerous-direct-browser-access': 'true',
  };
}

/** All results of one turn's tools form one user message, and the user always speaks first. */
function toAnthropicMessages(messages: readonly BrainMessage[]): AnthropicMessage[] {
  const built: AnthropicMessage[] = [];
  // The same array as the content of the user message added last, so pushing here fills that
  // message. An assistant turn with two calls, followed by two tool messages, gives one user
  // message with two results.
  let results: Block[] | undefined;
  for (const { role, content, toolCalls, toolCallId } of messages) {
    // The API has no system role among its messages; the instructions travel in the body's own
    // system field.
    if (role === 'system') continue;
    if (role === 'tool') {
      if (!results) {
        results = [];
        built.push({ role: 'user', content: results });
      }
      const text = content || '(nothing)';
      results.push({ type: 'tool_result', tool_use_id: toolCallId, content: text });
      continue;
    }
    // Any other message closes the group, so the results of the next turn start a new user
    // message.
    results = undefined;
    if (!toolCalls?.length) {
      built.push({ role, content });
      continue;
    }
    // The API wants an input object even for a call without arguments.
    const uses = toolCalls.map(
      ({ id, name, args }): Block => ({ type: 'tool_use', id, name, input: args ?? {} }),
    );
    // The API rejects empty text blocks, so a turn that only calls tools is sent without one.
    built.push({ role, content: content ? [{ type: 'text', text: content }, ...uses] : uses });
  }
  const first = messages.find(({ role }) => role !== 'system');
  // Covers a history that opens with the assistant, and an empty one.
  if (first?.role !== 'user') built.unshift({ role: 'user', content: 'Go ahead.' });
  return built;
}

async function askAnthropic(
  brain: Brain,
  request: BrainRequest,
  options: ProviderOptions,
): Promise<Block[]> {
  const { system, messages, json, maxTokens = defaultMaxTokens, tools } = request;
  // JSON is asked for in the system text. Without tools the field is left out altogether. A
  // temperature of 0 is sent, an unset one is left to the service, and anything above the API's
  // maximum of 1 is lowered: 1.3 becomes 1.
  const body = {
    model: brain.model,
    max_tokens: maxTokens,
    system: json ? `${system}\n\nReply with one JSON object only, no other text.` : system,
    messages: toAnthropicMessages(messages),
    ...(tools?.length && {
      tools: tools.map(({ name, description, parameters }) => ({
        name,
        description,
        input_schema: parameters,
      })),
    }),
    ...(brain.temperature !== undefined && { temperature: Math.min(brain.temperature, 1) }),
  };
  const address = serviceAddress(brain, 'v1/messages');
  const headers = anthropicHeaders(brain);
  const reply = await providerPostJson<{ content?: unknown; stop_reason?: string }>(
    address,
    body,
    headers,
    options,
  );
  const blocks = answerList<Block>(reply.content);
  // JSON is handed on as it came, even when the token limit ended it. Otherwise only text blocks
  // go through cutReply; tool calls stay as they are.
  if (json || reply.stop_reason !== 'max_tokens') return blocks;
  return blocks.map((block) =>
    block.type === 'text' ? { ...block, text: cutReply(block.text) } : block,
  );
}

function textOf(blocks: Block[]): string {
  return blocks
    .map((block) => (block.type === 'text' ? block.text : ''))
    .join('')
    .trim();
}

export async function anthropicChat(
  brain: Brain,
  request: BrainRequest,
  options: ProviderOptions = {},
): Promise<string> {
  // Tools are left out, so the model can't answer with a call where text is expected.
  const { tools, ...plain } = request;
  const text = textOf(await askAnthropic(brain, plain, options));
  if (!text) throw new ProviderError('Claude returned an empty answer');
  return text;
}

export async function anthropicToolChat(
  brain: Brain,
  request: BrainRequest,
  options: ProviderOptions = {},
): Promise<ToolReply> {
  try {
    // The demand for a lone JSON object would conflict with tool calls, so it is dropped. Empty
    // text is no error here, since a turn may consist of calls alone.
    const { json, ...turn } = request;
    const blocks = await askAnthropic(brain, turn, options);
    const uses = blocks.flatMap((block) =>
      block.type === 'tool_use' ? [{ ...block, args: block.input }] : [],
    );
    return { text: textOf(blocks), toolCalls: readToolCalls(uses) };
  } catch (error) {
    // Only a 400 whose wording is about tools, in answer to a request that sent some, counts as a
    // refusal. Every other error is passed on unchanged.
    const isRefusal =
      request.tools?.length &&
      error instanceof ProviderError &&
      error.status === 400 &&
      refusesTools(error.wording);
    throw isRefusal ? new ToolsUnsupportedError(error.message, brain) : error;
  }
}

export async function listAnthropicModels(
  brain: Brain,
  options: ProviderOptions = {},
): Promise<string[]> {
  // Asks for a single page, so at most 100 models are listed.
  const address = serviceAddress(brain, 'v1/models?limit=100');
  const headers = anthropicHeaders(brain);
  const answer = await providerGetJson<{ data?: { id: string }[] }>(address, headers, options);
  return answerList<{ id: string }>(answer.data).map(({ id }) => id);
}
