import type { DeskAnswer, DeskQuestion, DeskWork } from './desk';

let opened: Promise<IDBDatabase> | undefined;

function open(name: string): Promise<IDBDatabase> {
  const opening = new Promise<IDBDatabase>((resolve, reject) => {
    const request = indexedDB.open(name);
    // Everything was just deleted: nothing may come back into being by a look at it.
    request.onupgradeneeded = () => request.transaction?.abort();
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error);
  });
  const forget = () => {
    if (opened === opening) opened = undefined;
  };
  opening.then((database) => {
    // A newer version of the app, or the end of all records, doesn't wait for this.
    database.onversionchange = () => {
      database.close();
      forget();
    };
    database.onclose = forget;
  }, forget);
  return opening;
}

/** All that a worker does that works at a `Desk`. */
export function workAtDesk(works: DeskWork): void {
  addEventListener('message', async ({ data }: MessageEvent<DeskQuestion>) => {
    const { id, name, work, asked } = data;
    const tell = (answer: DeskAnswer) => postMessage(answer);
    try {
      opened ??= open(name);
      tell({ id, result: await works[work]?.(await opened, ...(asked as never[])) });
    } catch (error) {
      tell({ id, error: error instanceof Error ? error.message : String(error) });
    }
  });
}

/** What a request to the database itself gives. */
export const answerOf = <T>(request: IDBRequest<T>): Promise<T> =>
  new Promise((resolve, reject) => {
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error);
  });
