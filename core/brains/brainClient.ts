import type { Brain } from '@/core/db';
import { isDesktop } from '@/core/platform';
import {
  ApiError,
  abortable,
  helperApi,
  isTimeout,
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
  chatgptPlaceFor,
  chatgptViaDevice,
  type HelperReply,
  pinChatgptHere,
} from './chatgpt';
import { compatibleChat, listCompatibleModels } from './compatibleChat';
import { NoModelError, ToolRefusal, ToolsUnsupportedError, TooManyToolsError } from './errors';
import { linkedDevices } from './linkedDevices';
import { openAiToolChat } from './openAiTools';
import { isPlaced } from './placement';
import { stripThinking } from './replyText';
import { isScripted } from './resolve';
import { withRoute } from './route';
import { readThought, readToolCalls } from './toolCalls';
import type { AskOptions, BrainRequest, ToolReply } from './types';

const answerTimeoutMs = 45_000;
const modelsTimeoutMs = 15_000;

/** The road of a request: this computer's helper, another computer, the account server, or none. */
function roadOf(brain: Brain): ChatgptPlace | 'direct' {
  if (brain.kind === 'chatgpt') {
    return chatgptPlaceFor(brain, {
      me: linkedDevices()?.me(),
      desktop: isDesktop,
      serverPlan: serverClient.config?.chatgptPlan !== false,
    });
  }
  const asksServer = brain.transport === 'server' && !isPlaced('brain', brain);
  return brain.kind === 'tembrel' || asksServer ? 'server' : 'direct';
}

/** The account server answers only for brains that say so, whatever the record's own road is. */
const forServer = (brain: Brain): Brain => ({ ...brain, transport: 'server' });

async function askHelper(
  { id, kind, model }: Brain,
  body: ChatBody & { force?: true },
  signal: AbortSignal | undefined,
): Promise<HelperReply> {
  const request = { brain: { kind, model }, ...body };
  const options = { timeoutMs: 0, signal };
  const reply = await helperApi<HelperReply>('POST', '/api/ai/chat', request, options);
  void pinChatgptHere(id);
  return reply;
}

/** A limit that passes in the middle of a reply ends it with the platform's own words. */
function finished(error: unknown): unknown {
  return isTimeout(error) ? new ProviderError('The provider took too long to answer') : error;
}

async function textAnswer(
  brain: Brain,
  request: BrainRequest,
  { force, activity }: AskOptions,
  signal: AbortSignal | undefined,
): Promise<string> {
  const { system, messages, json, maxTokens, ping } = request;
  const body = { system, messages, json };
  const forced = force ? { force } : undefined;

  switch (roadOf(brain)) {
    case 'helper':
      return (await askHelper(brain, { ...body, ...forced }, signal)).text ?? '';
    case 'device':
      return (await chatgptViaDevice(brain, body, signal)).text ?? '';
    case 'server': {
      requireServerBrain(brain);
      const asked = { brainId: brain.id, ...body, maxTokens, ...(ping && { ping }), ...forced };
      return (await serverAi.chat(asked, { signal, brain: forServer(brain) })).text ?? '';
    }
    case 'direct': {
      const chat = brain.kind === 'anthropic' ? anthropicChat : compatibleChat;
      return chat(brain, request, withRoute('brain', brain, { signal, activity }));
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
  const { signal, timeoutMs = answerTimeoutMs } = options;
  try {
    return await textAnswer(brain, request, options, signalWithTimeout({ signal, timeoutMs }));
  } catch (error) {
    throw finished(error);
  }
}

const tooLarge = /tools must be a list of at most|tools are too large|tool schema is too large/i;

/** Errors that tell the tool loop to ask in another form, naming the brain that refused. */
function toolError(error: unknown, brain: Brain): unknown {
  if (error instanceof ToolRefusal) {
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
  { activity }: AskOptions,
  signal: AbortSignal | undefined,
): Promise<ToolReply> {
  const { system, messages, tools, maxTokens } = request;
  const body = { system, messages, tools };
  const plain = ({ text = '', toolCalls }: HelperReply): ToolReply => ({
    text,
    toolCalls: readToolCalls(toolCalls),
  });

  switch (roadOf(brain)) {
    case 'helper':
      return plain(await askHelper(brain, body, signal));
    case 'device':
      return plain(await chatgptViaDevice(brain, body, signal));
    case 'server': {
      if (!serverClient.signedIn || !serverClient.available) {
        const what = `${brain.name} runs through your Tembrel server`;
        throw new ProviderError(`${what}, which is not reachable`);
      }
      const asked = { brainId: brain.id, ...body, maxTokens };
      const options = { signal, brain: forServer(brain), activity };
      const reply = await serverAi.chatStream(asked, options);
      const thought = readThought(reply);
      const { text, toolCalls } = plain(reply);
      return { text: stripThinking(text), toolCalls, ...(thought && { thought }) };
    }
    case 'direct': {
      const chat = brain.kind === 'anthropic' ? anthropicToolChat : openAiToolChat;
      return chat(brain, request, withRoute('brain', brain, { signal, activity }));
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
    return await toolTurn(brain, request, options, signalWithTimeout(options));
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

/** The models a brain's provider offers, where it writes text with them. */
export async function listBrainModels(
  brain: Brain,
  options: { signal?: AbortSignal; timeoutMs?: number } = {},
): Promise<string[]> {
  if (isScripted(brain) || brain.kind === 'connector') return [];
  const { timeoutMs = modelsTimeoutMs } = options;
  const signal = signalWithTimeout({ signal: options.signal, timeoutMs });

  const ask = async (): Promise<string[]> => {
    switch (roadOf(brain)) {
      case 'helper': {
        const limit = { signal, timeoutMs: 0 };
        const path = '/api/ai/models';
        return (await helperApi<{ models: string[] }>('POST', path, {}, limit)).models;
      }
      case 'device':
        // The other computer takes no such question; the model it runs is the one it was given.
        return brain.model ? [brain.model] : [];
      case 'server':
        requireServerBrain(brain);
        return (await abortable(serverAi.models(brain.id, forServer(brain)), signal)).models;
      case 'direct': {
        const list = brain.kind === 'anthropic' ? listAnthropicModels : listCompatibleModels;
        return list(brain, withRoute('brain', brain, { signal }));
      }
    }
  };
  try {
    return (await ask()).filter(isChatModel);
  } catch (error) {
    throw finished(error);
  }
}
