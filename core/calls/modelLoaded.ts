/*
 * Asks a model server at home whether it already holds the brain's model in memory. The brain's
 * settings choose between two status calls, and both go through one short, time-limited read. True
 * and false are real answers, while undefined covers other brains, odd replies and failures alike.
 */
import { isLocalModelServer, isObject, isOllama } from '@/core/brains';
import type { Brain } from '@/core/db';
import { providerGetJson } from '@/core/server';

const limitMs = 3_000;

/** Whether a model at home is in its computer's memory; nothing when its server can't tell. */
export async function isModelLoaded(
  brain: Brain,
  { signal }: { signal?: AbortSignal } = {},
): Promise<boolean | undefined> {
  const { kind, baseUrl, model, preset } = brain;
  if (kind !== 'openai' || !baseUrl || !model || !isLocalModelServer(brain)) return undefined;
  // Both status paths start at the server's root, so a base ending in `/v1/` loses its slash first
  // and then `/v1`.
  const server = baseUrl.replace(/\/+$/, '').replace(/\/v1$/, '');
  const read = async (path: string): Promise<Record<string, unknown>> => {
    const answer = await providerGetJson(server + path, {}, { signal, timeoutMs: limitMs });
    return isObject(answer) ? answer : {};
  };
  try {
    if (isOllama(brain)) {
      const wanted = model.toLowerCase();
      const { models } = await read('/api/ps');
      if (!Array.isArray(models)) return undefined;
      // A wanted `llama3` matches `llama3:latest` and `llama3:8b`, but a wanted `llama3:8b`
      // doesn't match a plain `llama3`. An empty list is a clear false.
      return models
        .flatMap((loaded) => (isObject(loaded) ? [loaded.name, loaded.model] : []))
        .map((name) => String(name).toLowerCase())
        .some(
          (name) => [wanted, `${wanted}:latest`].includes(name) || name.split(':')[0] === wanted,
        );
    }
    if (preset === 'lmstudio' || /:1234(?:\/|$)/.test(baseUrl)) {
      const { state } = await read(`/api/v0/models/${encodeURIComponent(model)}`);
      return state === 'loaded' ? true : state === 'not-loaded' ? false : undefined;
    }
  } catch {
    // A server that doesn't answer this may still answer the listener.
  }
  return undefined;
}
