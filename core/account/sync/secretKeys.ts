import { db } from '@/core/db';
import { handOverSecret } from '@/core/server';
import type { RunContext } from './context';
import {
  docTable,
  docTables,
  type FoundKey,
  isKeyedList,
  type KeyedRecord,
  secretRefOf,
} from './document/snapshot';
import { type SyncDoc, syncedLists } from './document/types';

/**
 * Gives the server the keys that the document refers to. Records that go through the server keep
 * theirs there alone.
 */
export async function uploadSecrets(
  keys: readonly FoundKey[],
  merged: SyncDoc,
  { request, writes }: RunContext,
): Promise<void> {
  const named = new Set(
    syncedLists
      .filter(isKeyedList)
      .flatMap((list) => (merged[list] as KeyedRecord[]).map(({ secretRef }) => secretRef)),
  );
  const given = keys.filter(({ ref }) => named.has(ref));
  if (!given.length) return;
  for (const { ref, value } of given) await handOverSecret(ref, value, request);
  const { brains, voices, sttProviders } = docTables;
  await db.transaction('rw', brains, voices, sttProviders, async () => {
    for (const { list, id, ref, value } of given) {
      const record = (await docTable(list).get(id)) as KeyedRecord | undefined;
      // One that was typed in meanwhile has not been given to anybody.
      if (record?.apiKey !== value || secretRefOf(list, record) !== ref) continue;
      const { apiKey, ...rest } = record;
      const isKept = record.transport !== 'server';
      if (isKept && record.secretRef === ref) continue;
      writes(list, [id]);
      await docTable(list).put({
        ...rest,
        secretRef: ref,
        ...(isKept && { apiKey }),
      } as KeyedRecord);
    }
  });
}
