import type { Brain } from '@/core/db';
import { abortable, signalWithTimeout } from '@/core/flow';
import { helperApi, serverAi } from '@/core/server';
import { listAnthropicModels } from './anthropic';
import { requireServerBrain } from './availability';
import { listCompatibleModels } from './compatibleChat';
import { isScripted } from './resolve';
import { forServer, roadOf, timeoutInWords } from './road';
import { withRoute } from './route';

const modelsTimeoutMs = 15_000;

const otherModels =
  /embed|(?:^|[-_:/.])(?:bge|rerank|reranker|whisper|tts|dall-e|moderation|transcribe)(?:[-_:/.]|$)/i;

/** Providers list every model they have; these write text. */
function isChatModel(id: string): boolean {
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
    throw timeoutInWords(error);
  }
}
