import { type Brain, getBrain } from '@/core/db';
import { errorMessage, withoutStop } from '@/core/text';
import { brainUnavailableReason } from './availability';
import { askBrainOnce, askBrainWithToolsOnce } from './brainClient';
import { ToolRefusal, ToolsUnsupportedError } from './errors';
import { noteBrainOk } from './health';
import { markFellBack } from './modelStatus';
import { isRealBrain, isScripted } from './resolve';
import { fallbackBrainId } from './route';
import { isAbort } from './routeError';
import { agentMode } from './toolMode';
import type { AskOptions, BrainRequest, BrainTestResult, ToolReply } from './types';

/** Adds to an error why nothing stood in for the brain. */
function withReason(error: unknown, reason: string): unknown {
  if (error instanceof Error && !error.message.includes(reason)) {
    error.message = `${withoutStop(error.message)}; ${reason}`;
  }
  return error;
}

/** The brain that takes over after this failure, or why the chosen one cannot. */
async function fallbackFor(
  brain: Brain,
  error: unknown,
): Promise<{ brain?: Brain; skipped?: string }> {
  const id = fallbackBrainId(brain, error);
  const fallback = id ? await getBrain(id) : undefined;
  if (!isRealBrain(fallback)) return {};
  const skipped = brainUnavailableReason(fallback);
  return skipped ? { skipped } : { brain: fallback };
}

async function askOrHandOver<T>(
  brain: Brain,
  ask: (brain: Brain) => Promise<T>,
  noFallback = false,
): Promise<T> {
  const answer = async (asked: Brain) => {
    const reply = await ask(asked);
    noteBrainOk(asked);
    return reply;
  };
  try {
    return await answer(brain);
  } catch (error) {
    if (noFallback) throw error;
    const { brain: fallback, skipped } = await fallbackFor(brain, error);
    if (!fallback) throw skipped ? withReason(error, skipped) : error;
    markFellBack('brain', brain.id);
    try {
      return await answer(fallback);
    } catch (second) {
      if (isAbort(second) || second instanceof ToolRefusal) throw second;
      const reason = withoutStop(errorMessage(second));
      throw withReason(error, `${fallback.name} did not answer either (${reason})`);
    }
  }
}

/** A brain's answer, or its fallback's when the device that runs it cannot be reached. */
export function askBrain(
  brain: Brain,
  request: BrainRequest,
  options: AskOptions = {},
): Promise<string> {
  return askOrHandOver(brain, (asked) => askBrainOnce(asked, request, options), options.noFallback);
}

/** One turn of a brain that may call tools, or of its fallback. */
export function askBrainWithTools(
  brain: Brain,
  request: BrainRequest,
  options: AskOptions = {},
): Promise<ToolReply> {
  return askOrHandOver(
    brain,
    async (asked) => {
      const isFallback = asked !== brain;
      if (isFallback && request.tools?.length && (await agentMode(asked)) === 'json') {
        throw new ToolsUnsupportedError(`${asked.name} takes no tools`, asked);
      }
      return askBrainWithToolsOnce(asked, request, options);
    },
    options.noFallback,
  );
}

const sampleLength = 200;

/**
 * The microphone check of the brain editor. It asks this brain alone: an answer of the fallback
 * would call a brain working whose computer is off.
 */
export async function testBrain(brain: Brain): Promise<BrainTestResult> {
  if (isScripted(brain)) {
    return { ok: true, latencyMs: 0, message: 'The scripted fallback works offline, always.' };
  }
  const startedAt = Date.now();
  try {
    const answer = await askBrain(
      brain,
      {
        system:
          'You are a host on Tembrel radio doing a microphone check. Answer in one short spoken sentence. No placeholders like [name], no emojis.',
        messages: [{ role: 'user', content: 'Mic check. Say hello to the listener.' }],
        maxTokens: 60,
      },
      { timeoutMs: 60_000, force: true, noFallback: true },
    );
    const latencyMs = Date.now() - startedAt;
    const message = `Works. Answered in ${(latencyMs / 1_000).toFixed(1)} s.`;
    return { ok: true, latencyMs, message, sample: answer.slice(0, sampleLength) };
  } catch (error) {
    return { ok: false, latencyMs: Date.now() - startedAt, message: errorMessage(error) };
  }
}
