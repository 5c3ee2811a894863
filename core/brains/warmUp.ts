import type { Brain } from '@/core/db';
import { errorMessage } from '@/core/text';
import { askBrain } from './ask';
import { brainHealthy, brainKey, noteBrainOk, tracksBrainHealth } from './health';

/** Answers without words: the model is loaded all the same. */
const loadedAnyway = /empty answer|spent its answer thinking/i;

const warmUps = new Map<string, Promise<boolean>>();

async function wake(brain: Brain): Promise<boolean> {
  try {
    await askBrain(
      brain,
      {
        system: 'Answer with one word.',
        messages: [{ role: 'user', content: 'Ready?' }],
        maxTokens: 8,
        ping: true,
      },
      { timeoutMs: 0, noFallback: true },
    );
  } catch (error) {
    if (!loadedAnyway.test(errorMessage(error))) return false;
    noteBrainOk(brain);
  }
  return true;
}

/** Wakes a brain that runs at home before the hosts need it. Resolves to whether it is awake. */
export async function warmUpBrain(brain: Brain): Promise<boolean> {
  if (!tracksBrainHealth(brain) || brainHealthy(brain)) return true;
  const key = brainKey(brain);
  let pending = warmUps.get(key);
  if (!pending) {
    pending = wake(brain).finally(() => warmUps.delete(key));
    warmUps.set(key, pending);
  }
  return pending;
}
