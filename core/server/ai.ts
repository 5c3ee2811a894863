/*
 * Sends chat and speech requests to the account server on behalf of a signed-in listener. Each
 * call checks the session first, then puts what handOverKey returns into the body, and only then
 * posts. Chat and speech run through withRetry, which allows one more attempt when the server
 * seemed away; the lists of models and voices are asked for once.
 */
import type { Brain, VoiceProvider } from '@/core/db';
import { sleep } from '@/core/flow';
import { apiRequest, apiResponse, serverClient } from './account';
import { ApiError, sendError } from './apiError';
import { serverTexts } from './client';
import { handOverKey } from './secrets';
import { readServerReply, type ServerReply } from './serverReply';
import { withStallGuard } from './stall';
import type { ReplyActivity } from './thinkTags';

const serverStallMs = 60_000;
/**
 * Goes with each attempt, so a speech that is tried twice may take longer than this in all.
 */
const speakTimeoutMs = 100_000;
const retryMs = 400;

function requireSession(what: string): void {
  if (serverClient.session) return;
  throw new ApiError(401, 'not_signed_in', `Sign in to your Tembrel server to use ${what}`);
}

/** A server that was just restarting answers the second time. */
async function withRetry<Result>(
  signal: AbortSignal | undefined,
  attempt: () => Promise<Result>,
  mayRetry = () => true,
): Promise<Result> {
  try {
    return await attempt();
  } catch (error) {
    // A timeout has the code 'timeout' and status 0, so it is thrown at once, as is a plain 500; a
    // 503 is tried again.
    const isAway =
      error instanceof ApiError &&
      (error.code === 'offline' || [502, 503, 504].includes(error.status));
    // `mayRetry` is asked only after the failure, so it sees what the attempt has changed.
    if (!isAway || !mayRetry() || signal?.aborted) throw error;
    await sleep(retryMs, signal);
    if (signal?.aborted) throw error;
    // A second failure goes straight to the caller: there are never more than two attempts.
    return attempt();
  }
}

/** What a brain is asked, as the account server takes it. */
export interface ServerChat {
  brainId: string;
  system?: string;
  messages: unknown[];
  json?: boolean;
  tools?: unknown[];
  maxTokens?: number;
  ping?: boolean;
  force?: boolean;
}

export interface ServerChatOptions {
  signal?: AbortSignal;
  brain?: Brain;
}

export const serverAi = {
  async chat(request: ServerChat, { signal, brain }: ServerChatOptions = {}): Promise<ServerReply> {
    requireSession('this brain');
    const body = { ...request, brain: await handOverKey('brain', request.brainId, brain) };
    // 0 lifts the time limit, so a slow model is waited for until an answer, a failure or the
    // caller's cancel.
    const options = { signal, timeoutMs: 0 };
    return withRetry(signal, () => apiRequest('POST', '/api/ai/chat', body, options));
  },

  async chatStream(
    request: ServerChat,
    options: ServerChatOptions & { activity?: (event: ReplyActivity) => void } = {},
  ): Promise<ServerReply> {
    requireSession('this brain');
    const brain = await handOverKey('brain', request.brainId, options.brain);
    const body = { ...request, brain, stream: true };
    // Shared by both closures below: the reader's callback sets it, and withRetry reads it after a
    // failure.
    let started = false;
    const attempt = () =>
      withStallGuard(serverStallMs, options.signal, 'The Tembrel server', async (signal, touch) => {
        const send = { signal, timeoutMs: 0, stream: true };
        const response = await apiResponse('POST', '/api/ai/chat', body, send);
        touch();
        try {
          return await readServerReply(response, options.activity, touch, () => {
            started = true;
          });
        } catch (error) {
          throw sendError(error, signal, serverTexts);
        }
      });
    // What was heard once must not be said again from the start.
    return withRetry(options.signal, attempt, () => !started);
  },

  async models(brainId: string, record?: Brain): Promise<{ models: string[] }> {
    requireSession('this brain');
    const brain = await handOverKey('brain', brainId, record);
    return apiRequest('POST', '/api/ai/models', { brainId, brain });
  },
};

export interface ServerSpeech {
  voiceProviderId: string;
  text: string;
  /**
   * Further options reach the server unchanged, as `speak` spreads the whole request into the
   * body.
   */
  [option: string]: unknown;
}

export interface ServerVoice {
  id: string;
  name: string;
  language?: string;
  languages?: string[];
}

export const serverVoices = {
  async speak(
    request: ServerSpeech,
    { signal, provider }: { signal?: AbortSignal; provider?: VoiceProvider } = {},
  ): Promise<Blob> {
    requireSession('this voice');
    const voice = await handOverKey('voice', request.voiceProviderId, provider);
    const body = { ...request, voice };
    const options = { signal, timeoutMs: speakTimeoutMs };
    // The audio is read inside the attempt, so a connection lost halfway through is also tried
    // again.
    return withRetry(signal, async () => {
      const response = await apiResponse('POST', '/api/tts', body, options);
      const audio = await response.blob().catch((error) => {
        throw sendError(error, signal, serverTexts);
      });
      // 502 is among the statuses that withRetry repeats, so an empty voice gets a second try
      // before the caller hears of it.
      if (audio.size === 0) throw new ApiError(502, 'upstream_error', 'The voice came back empty');
      return audio;
    });
  },

  async voices(
    voiceProviderId: string,
    record?: VoiceProvider,
  ): Promise<{ voices: ServerVoice[] }> {
    requireSession('this voice');
    const voice = await handOverKey('voice', voiceProviderId, record);
    return apiRequest('POST', '/api/tts/voices', { voiceProviderId, voice });
  },
};
