import { db } from '@/core/db';
import { fileLooks } from './storedFiles';

export type FileLook = keyof typeof fileLooks;
export type FileLookAnswer = { result: unknown } | { error: string };
type Result<Look extends FileLook> = Awaited<ReturnType<(typeof fileLooks)[Look]>>;

/**
 * Looks through all that is stored, beside the page: the ids of 50,000 files alone would make the
 * browser halt it when it tidies up after them.
 */
export async function lookAtFiles<Look extends FileLook>(look: Look): Promise<Result<Look>> {
  const answer = (await lookBeside(look)) ?? { result: await fileLooks[look](db.backendDB()) };
  if ('error' in answer) throw new Error(answer.error);
  return answer.result as Result<Look>;
}

/** Nothing where a page has no workers, or this one's code can't be had, as offline. */
async function lookBeside(look: FileLook): Promise<FileLookAnswer | undefined> {
  if (typeof Worker === 'undefined') return undefined;
  // The build finds the worker's code by this very form.
  const worker = new Worker(new URL('./storedFiles.worker.ts', import.meta.url), {
    type: 'module',
  });
  try {
    return await new Promise((resolve) => {
      worker.onmessage = ({ data }) => resolve(data);
      worker.onerror = () => resolve(undefined);
      worker.postMessage({ name: db.name, look });
    });
  } finally {
    worker.terminate();
  }
}
