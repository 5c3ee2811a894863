import type { Brain } from '@/core/db';
import {
  answerList,
  type ChatReply,
  charsForTokens,
  joinUrl,
  ProviderError,
  type ProviderOptions,
  providerFetch,
  providerGetJson,
  type ReplyActivity,
  readChatStream,
  StallError,
  streamStallMs,
  withoutKey,
  withStallGuard,
} from '@/core/server';
import { isLocalNetworkUrl } from './localNetwork';
import { isLocalModelServer } from './modelServers';
import type { BrainRequest } from './types';

/** A rejected request is sent again at most this often, each time without what was refused. */
const maxRetries = 3;

function compatibleHeaders(brain: Brain): Record<string, string> {
  const origin = globalThis.location?.origin ?? '';
  return {
    ...(brain.apiKey && { Authorization: `Bearer ${brain.apiKey}` }),
    ...(brain.preset === 'openrouter' && {
      'X-Title': 'Tembrel',
      ...(/^https?:/.test(origin) && { 'HTTP-Referer': origin }),
    }),
  };
}

function serverAddress(brain: Brain, path: string): string {
  if (!brain.baseUrl) throw new ProviderError('This brain has no server address');
  return joinUrl(brain.baseUrl, path);
}

export interface ChatBody {
  messages: unknown[];
  stream?: boolean;
  temperature?: number;
  response_format?: unknown;
  stream_options?: unknown;
  [option: string]: unknown;
}

/** The body without what the server refused; nothing when the error names no part of it. */
function withoutRefused(body: ChatBody, { status, wording }: ProviderError): ChatBody | undefined {
  const text = wording.toLowerCase();
  const refuses = (word: string) => (status === 400 || status === 422) && text.includes(word);
  const drops: Partial<ChatBody> = {};
  // Forced JSON sends some local models round in circles, which their servers notice and stop.
  const formatFails = refuses('response_format') || refuses('json') || /repeat|loop/.test(text);
  if (body.response_format && formatFails) drops.response_format = undefined;
  if (body.temperature !== undefined && refuses('temperature')) drops.temperature = undefined;
  if (body.stream_options && refuses('stream_options')) drops.stream_options = undefined;
  else if (body.stream && refuses('stream')) {
    Object.assign(drops, { stream: false, stream_options: undefined });
  }
  return Object.keys(drops).length > 0 ? { ...body, ...drops } : undefined;
}

export interface StreamChatOptions extends ProviderOptions {
  activity?: (event: ReplyActivity) => void;
  /** The text is long enough at this many characters. */
  replyChars?: number;
  /** Sees every rejected attempt first, and may fail it in its own way. */
  refusal?: (error: ProviderError) => void;
}

/** One chat completion, without the options that the server turns out not to know. */
export async function streamChatCompletion(
  brain: Brain,
  request: ChatBody,
  options: StreamChatOptions = {},
): Promise<ChatReply> {
  const address = serverAddress(brain, 'chat/completions');
  // A model at home may think or load in silence for as long as its listener likes.
  const stallMs = isLocalNetworkUrl(brain.baseUrl) ? undefined : streamStallMs;
  const { activity, replyChars, refusal, ...provider } = options;

  const label = brain.name || 'The model';
  const headers = { 'Content-Type': 'application/json', ...compatibleHeaders(brain) };

  const attempt = (body: ChatBody) =>
    withStallGuard(stallMs, options.signal, label, async (signal, touch, stop) => {
      const startedAt = Date.now();
      const post = { method: 'POST', headers, body: JSON.stringify(body) };
      const send = { ...provider, signal, stream: body.stream === true };
      const response = await providerFetch(address, post, send);
      touch();
      const read = { startedAt, onActivity: activity, replyChars, stop };
      return readChatStream(response, read, touch).catch((error) => {
        if (error instanceof ProviderError) error.message = withoutKey(error.message, headers);
        const isKnown = signal.aborted || error instanceof ProviderError;
        throw isKnown
          ? error
          : new ProviderError(`${label} stopped before its answer was complete`);
      });
    });

  let body: ChatBody = {
    model: brain.model,
    ...(brain.temperature !== undefined && { temperature: brain.temperature }),
    ...request,
    stream: true,
    ...(brain.preset === 'openai' && { stream_options: { include_usage: true } }),
  };
  for (let retries = 0; ; retries++) {
    try {
      return await attempt(body);
    } catch (error) {
      if (!(error instanceof ProviderError) || error instanceof StallError) throw error;
      refusal?.(error);
      const next = retries < maxRetries ? withoutRefused(body, error) : undefined;
      if (!next) throw error;
      body = next;
    }
  }
}

/** A plain answer, or one JSON object, from an OpenAI-compatible server. */
export async function compatibleChat(
  brain: Brain,
  request: BrainRequest,
  options: StreamChatOptions = {},
): Promise<string> {
  const { system, messages, json, maxTokens, ping } = request;
  const said = messages.map(({ role, content }) => ({ role, content }));
  const limitName = brain.preset === 'openai' ? 'max_completion_tokens' : 'max_tokens';
  const reply = await streamChatCompletion(
    brain,
    {
      messages: [{ role: 'system', content: system }, ...said],
      ...(json && !isLocalModelServer(brain) && { response_format: { type: 'json_object' } }),
      ...(ping && { [limitName]: maxTokens }),
    },
    {
      ...options,
      // A token limit would count a model's reasoning too, and cut it off before it answers.
      ...(!ping && !json && maxTokens && { replyChars: charsForTokens(maxTokens) }),
    },
  );
  if (reply.text) return reply.text;
  throw new ProviderError(
    reply.reasoning || reply.reasoningTokens
      ? 'The model spent its answer thinking and gave no reply. Try again.'
      : 'The model returned an empty answer',
  );
}

export async function listCompatibleModels(
  brain: Brain,
  options: ProviderOptions = {},
): Promise<string[]> {
  type Model = { id?: string; name?: string };
  const answer = await providerGetJson<{ data?: Model[]; models?: Model[] }>(
    serverAddress(brain, 'models'),
    compatibleHeaders(brain),
    options,
  );
  const entries = answerList<Model>(answer.data ?? answer.models);
  const ids = entries.map(({ id, name }) => (id ?? name ?? '').replace(/^models\//, ''));
  return [...new Set(ids)].filter(Boolean).sort((a, b) => a.localeCompare(b));
}
