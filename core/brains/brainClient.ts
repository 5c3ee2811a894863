import type { Brain } from '@/core/db';
import { isDesktop } from '@/core/platform';
import {
  ApiError,
  helperApi,
  ProviderError,
  serverAi,
  serverClient,
  signalWithTimeout,
} from '@/core/server';
import { anthropicChat, anthropicToolChat, listAnthropicModels } from './anthropic';
import { requireServerBrain } from './availability';
import {
  type ChatBody,
  type ChatgptPlace,
  chatgptPlace,
  chatgptViaDevice,
  pinChatgptHere,
} from './chatgpt';
import { compatibleChat, listCompatibleModels } from './compatibleChat';
import { NoModelError, ToolsUnsupportedError, TooManyToolsError } from './errors';
import { openAiToolChat } from './openAiTools';
import { stripThinking } from './replyText';
import { isScripted } from './resolve';
import { isPlaced, withRoute } from './route';
import { isTimeout } from './routeError';
import { readThought, readToolCalls } from './toolCalls';
import type { AskOptions, BrainRequest, ToolReply } from './types';

const answerTimeoutMs = 45_000;
const modelsTimeoutMs = 15_000;

/** The road of a request: this computer's helper, another computer, the account server, or none. */
function roadOf(brain: Brain): ChatgptPlace | 'direct' {
  if (brain.kind === 'chatgpt') {
    return chatgptPlace(brain, isDesktop, serverClient.config?.chatgptPlan !== false);
  }
  const asksServer = brain.transport === 'server' && !isPlaced('brain', brain);
  return brain.kind === 'tembrel' || asksServer ? 'server' : 'direct';
}

/** The account server answers only for brains that say so, whatever the record's own road is. */
const forServer = (brain: Brain): Brain => ({ ...brain, transport: 'server' });

async function askHelper(
  brain: Brain,
  body: ChatBody & { force?: true },
  options: Pick<AskOptions, 'signal' | 'timeoutMs'>,
) {
  const { kind, model } = brain;
  const { signal, timeoutMs = 0 } = options;
  const request = { brain: { kind, model }, ...body };
  const reply = await helperApi('POST', '/api/ai/chat', request, { timeoutMs, signal });
  void pinChatgptHere(brain.id);
  return reply;
}

/** A limit that passes in the middle of a reply ends it with the platform's own words. */
function finished(error: unknown): unknown {
  return isTimeout(error) ? new ProviderError('The provider took too long to answer') : error;
}

async function textAnswer(
  brain: Brain,
  request: BrainRequest,
  options: AskOptions,
): Promise<string> {
  const { system, messages, json, maxTokens, ping } = request;
  const { timeoutMs = answerTimeoutMs, activity } = options;
  const signal = signalWithTimeout({ signal: options.signal, timeoutMs: timeoutMs || undefined });
  const force = options.force ? { force: true as const } : undefined;
  const body = { system, messages, json };

  switch (roadOf(brain)) {
    case 'helper':
      return (await askHelper(brain, { ...body, ...force }, { signal })).text;
    case 'device':
      return (await chatgptViaDevice(brain, body, signal)).text ?? '';
    case 'server': {
      requireServerBrain(brain);
      const reply = await serverAi.chat(
        { brainId: brain.id, ...body, maxTokens, ...(ping && { ping }), ...force },
        { signal, brain: forServer(brain) },
      );
      return reply.text;
    }
    case 'direct': {
      const routed = withRoute('brain', brain, { signal, activity });
      const chat = brain.kind === 'anthropic' ? anthropicChat : compatibleChat;
      return chat(brain, request, routed);
    }
  }
}

/** One answer of one brain, without its fallback. */
export async function askBrainOnce(
  brain: Brain,
  request: BrainRequest,
  options: AskOptions = {},
): Promise<string> {
  if (isScripted(brain)) {
    throw new NoModelError('No AI brain: the scripted fallback writes these lines');
  }
  if (brain.kind === 'connector') {
    throw new NoModelError(`${brain.name} sends notes; it does not write breaks`);
  }
  try {
    return await textAnswer(brain, request, options);
  } catch (error) {
    throw finished(error);
  }
}

const tooLarge = /tools must be a list of at most|tools are too large|tool schema is too large/i;

/** Errors that tell the tool loop to ask in another form, naming the brain that refused. */
function toolError(error: unknown, brain: Brain): unknown {
  if (error instanceof ToolsUnsupportedError || error instanceof TooManyToolsError) {
    error.brain ??= brain;
    return error;
  }
  if (!(error instanceof ApiError)) return error;
  const { status, code, message } = error;
  if (code === 'tools_unsupported') return new ToolsUnsupportedError(message, brain);
  const isTooMany =
    code === 'tools_too_large' ||
    (status === 413 && code === 'included_prompt_too_long') ||
    (status === 400 && tooLarge.test(message));
  return isTooMany ? new TooManyToolsError(message, brain) : error;
}

async function toolTurn(
  brain: Brain,
  request: BrainRequest,
  options: AskOptions,
): Promise<ToolReply> {
  const { system, messages, tools, maxTokens } = request;
  const { signal, timeoutMs, activity } = options;
  const body = { system, messages, tools };
  const plain = (reply: Partial<ToolReply>): ToolReply => ({
    text: reply.text ?? '',
    toolCalls: readToolCalls(reply.toolCalls ?? []),
  });

  switch (roadOf(brain)) {
    case 'helper':
      return plain(await askHelper(brain, body, { signal, timeoutMs }));
    case 'device':
      return plain(await chatgptViaDevice(brain, body, signalWithTimeout({ signal, timeoutMs })));
    case 'server': {
      if (!serverClient.signedIn || !serverClient.available) {
        throw new ProviderError(
          `${brain.name} runs through your Tembrel server, which is not reachable`,
        );
      }
      const reply = await serverAi.chatStream(
        { brainId: brain.id, ...body, maxTokens },
        {
          signal: signalWithTimeout({ signal, timeoutMs }),
          brain: forServer(brain),
          activity,
        },
      );
      const thought = readThought(reply);
      const { text, toolCalls } = plain(reply);
      return { text: stripThinking(text), toolCalls, ...(thought && { thought }) };
    }
    case 'direct': {
      const routed = withRoute('brain', brain, { signal, timeoutMs, activity });
      const chat = brain.kind === 'anthropic' ? anthropicToolChat : openAiToolChat;
      return chat(brain, request, routed);
    }
  }
}

/** One turn of one brain that may call tools, without its fallback. */
export async function askBrainWithToolsOnce(
  brain: Brain,
  request: BrainRequest,
  options: AskOptions = {},
): Promise<ToolReply> {
  if (isScripted(brain)) throw new NoModelError('No AI brain');
  if (brain.kind === 'connector') {
    throw new NoModelError(`${brain.name} sends notes; it does not answer`);
  }
  try {
    return await toolTurn(brain, request, options);
  } catch (error) {
    throw request.tools?.length ? toolError(finished(error), brain) : finished(error);
  }
}

const otherModels =
  /embed|(?:^|[-_:/.])(?:bge|rerank|reranker|whisper|tts|dall-e|moderation|transcribe)(?:[-_:/.]|$)/i;

/** Providers list every model they have; these write text. */
export function isChatModel(id: string): boolean {
  return !otherModels.test(id);
}

async function modelsOf(brain: Brain, signal: AbortSignal | undefined): Promise<string[]> {
  switch (roadOf(brain)) {
    case 'helper':
      return (await helperApi('POST', '/api/ai/models', {}, { signal, timeoutMs: 0 })).models;
    case 'device':
      return brain.model ? [brain.model] : [];
    case 'server':
      requireServerBrain(brain);
      return (await serverAi.models(brain.id, forServer(brain))).models;
    case 'direct': {
      const routed = withRoute('brain', brain, { signal });
      const list = brain.kind === 'anthropic' ? listAnthropicModels : listCompatibleModels;
      return list(brain, routed);
    }
  }
}

export async function listBrainModels(
  brain: Brain,
  options: { signal?: AbortSignal; timeoutMs?: number } = {},
): Promise<string[]> {
  if (isScripted(brain) || brain.kind === 'connector') return [];
  const { signal, timeoutMs = modelsTimeoutMs } = options;
  const models = await modelsOf(brain, signalWithTimeout({ signal, timeoutMs }));
  return roadOf(brain) === 'device' ? models : models.filter(isChatModel);
}
