/*
 * Sends one request to one brain and returns its answer, either as text or as a turn that may call
 * tools. Both exported functions first turn away scripted and connector brains, then put the
 * caller's signal and time limit into one signal, then let roadOf choose between the helper,
 * another device, the server and a direct call to the provider. The roads reply in different
 * shapes, which are brought to one string or one ToolReply here. What a road throws passes through
 * timeoutInWords, and errors of a request with tools are sorted further by toolError.
 */
import type { Brain } from '@/core/db';
import { signalWithTimeout } from '@/core/flow';
import {
  ApiError,
  charsForTokens,
  cutReply,
  helperApi,
  ProviderError,
  serverAi,
  serverClient,
} from '@/core/server';
import { anthropicChat, anthropicToolChat } from './anthropic';
import { requireServerBrain } from './availability';
import { type ChatBody, chatgptViaDevice, type HelperReply, pinChatgptHere } from './chatgpt';
import { compatibleChat } from './compatibleChat';
import { NoModelError, ToolRefusal, ToolsUnsupportedError, TooManyToolsError } from './errors';
import { openAiToolChat } from './openAiTools';
import { stripThinking } from './replyText';
import { isScripted } from './resolve';
import { forServer, roadOf, timeoutInWords } from './road';
import { withRoute } from './route';
import { readThought, readToolCalls } from './toolCalls';
import type { AskOptions, BrainRequest, ToolReply } from './types';

/**
 * Used by askBrainOnce when the caller gives no timeoutMs. The tool path hands its options on as
 * they are and does not use this value.
 */
const answerTimeoutMs = 45_000;

async function askHelper(
  { id, kind, model }: Brain,
  body: ChatBody & { force?: true },
  signal: AbortSignal | undefined,
): Promise<HelperReply> {
  const request = { brain: { kind, model }, ...body };
  const options = { timeoutMs: 0, signal };
  const reply = await helperApi<HelperReply>('POST', '/api/ai/chat', request, options);
  // Not awaited, so saving the place does not hold up the answer. It is reached only after a
  // successful reply, and pinChatgptHere itself passes over brains of other kinds.
  void pinChatgptHere(id);
  return reply;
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
      // The server is told maxTokens, while the helper and device bodies leave it out. For those,
      // withinLimit shortens a long reply afterwards.
      const asked = { brainId: brain.id, ...body, maxTokens, ...(ping && { ping }), ...forced };
      return (await serverAi.chat(asked, { signal, brain: forServer(brain) })).text ?? '';
    }
    case 'direct': {
      const chat = brain.kind === 'anthropic' ? anthropicChat : compatibleChat;
      // A direct call gets the whole request, so maxTokens and ping reach the provider's own code;
      // force is not passed on.
      return chat(brain, request, withRoute('brain', brain, { signal, activity }));
    }
  }
}

/** Not every road knows a limit; a reply of minutes is nothing to say on air. */
function withinLimit(reply: string, { json, maxTokens, ping }: BrainRequest): string {
  // JSON cut in the middle would no longer parse, so it passes untouched, as do a ping and a
  // request whose maxTokens is missing or 0.
  if (json || ping || !maxTokens) return reply;
  const limit = charsForTokens(maxTokens);
  const text = stripThinking(reply);
  // The length is measured without the reasoning. A reply that fits is returned as it came, with
  // its reasoning still in it; only a cut reply loses it.
  return text.length > limit ? cutReply(text, limit) : reply;
}

/** One answer of one brain, without its fallback. */
export async function askBrainOnce(
  brain: Brain,
  request: BrainRequest,
  options: AskOptions = {},
): Promise<string> {
  // This check and the next stand outside the try, so a NoModelError reaches the caller unchanged
  // and no time limit is started for it.
  if (isScripted(brain)) {
    throw new NoModelError('No AI brain: the scripted fallback writes these lines');
  }
  if (brain.kind === 'connector') {
    throw new NoModelError(`${brain.name} sends notes; it does not write breaks`);
  }
  const { signal, timeoutMs = answerTimeoutMs } = options;
  try {
    // One signal is made before the road is chosen, so the limit spans the whole answer and not a
    // single attempt.
    const limit = signalWithTimeout({ signal, timeoutMs });
    return withinLimit(await textAnswer(brain, request, options, limit), request);
  } catch (error) {
    throw timeoutInWords(error);
  }
}

/**
 * Wordings that mark a refusal with status 400 as one about the amount of tools, in upper or lower
 * case. "Tools are too large" matches; "invalid tools" does not.
 */
const tooLarge = /tools must be a list of at most|tools are too large|tool schema is too large/i;

/** Errors that tell the tool loop to ask in another form, naming the brain that refused. */
function toolError(error: unknown, brain: Brain): unknown {
  // A refusal that already names its brain keeps it; otherwise the brain asked here is filled in.
  if (error instanceof ToolRefusal) {
    error.brain ??= brain;
    return error;
  }
  if (!(error instanceof ApiError)) return error;
  const { status, code, message } = error;
  if (code === 'tools_unsupported') return new ToolsUnsupportedError(message, brain);
  // The code tools_too_large counts at any status, 413 only with included_prompt_too_long, and 400
  // only with a matching message. A 413 with the code http_413 therefore stays the ApiError it
  // was.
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
  // Shared by the three roads that reply like the helper. Missing text becomes an empty string,
  // and readToolCalls turns arguments sent as JSON text into objects.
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
      // Read from the raw reply, because plain keeps only the text and the tool calls. A reply
      // without a thought gets no such key.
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
    // The await matters: with a bare return, a rejected turn would leave the try before the catch
    // could put it in words.
    return await toolTurn(brain, request, options, signalWithTimeout(options));
  } catch (error) {
    // Without tools, or with an empty list, a refusal cannot be about tools, so toolError is
    // skipped.
    throw request.tools?.length ? toolError(timeoutInWords(error), brain) : timeoutInWords(error);
  }
}
