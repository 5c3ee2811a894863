import type { FileLook, FileLookAnswer } from './lookAtFiles';
import { fileLooks } from './storedFiles';

const open = (name: string): Promise<IDBDatabase> =>
  new Promise((resolve, reject) => {
    const request = indexedDB.open(name);
    // Everything was just deleted: nothing may come back into being by a look at it.
    request.onupgradeneeded = () => request.transaction?.abort();
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error);
  });

addEventListener('message', async ({ data }: MessageEvent<{ name: string; look: FileLook }>) => {
  const tell = (message: FileLookAnswer) => postMessage(message);
  try {
    const database = await open(data.name);
    // A newer version of the app, or the end of all records, doesn't wait for this.
    database.onversionchange = () => database.close();
    tell({ result: await fileLooks[data.look](database) });
  } catch (error) {
    tell({ error: String(error) });
  }
});
