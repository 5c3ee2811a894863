import {
  type Brain,
  getBrain,
  getKv,
  getVoiceProvider,
  putKv,
  type VoiceProvider,
} from '@/core/db';
import { fnv1a } from '@/core/text';
import { apiRequest, serverClient } from './account';

/** Tells one key from another without keeping any of it. */
const secretHash = (key: string): string => fnv1a(key).toString(36) + key.length;

/** Puts a key into the server's own store, unless it was given there before. */
export async function handOverSecret(
  secretRef: string,
  apiKey: string,
  request: typeof apiRequest = apiRequest,
): Promise<void> {
  const marker = `sync:sent:${secretRef}`;
  // Another account, or one on another server, has not been given the key yet.
  const sent = [secretHash(apiKey), serverClient.session?.user.id, serverClient.baseUrl].join(' ');
  if ((await getKv(marker))?.value === sent) return;
  await request('PUT', `/api/secrets/${encodeURIComponent(secretRef)}`, { value: apiKey });
  await putKv(marker, sent);
}

/**
 * The record as the account server is to see it: with a reference in place of the key, which goes
 * to the server's own store first when it changed. Undefined when there is no such record.
 */
export async function handOverKey<Record extends Brain | VoiceProvider>(
  kind: 'brain' | 'voice',
  id: string,
  given?: Record,
): Promise<Omit<Brain | VoiceProvider, 'apiKey'> | undefined> {
  const record = given ?? (await (kind === 'brain' ? getBrain(id) : getVoiceProvider(id)));
  if (!record) return undefined;
  const { apiKey, ...rest } = record;
  const secretRef = rest.secretRef || `${kind}:${id}`;
  if (apiKey) await handOverSecret(secretRef, apiKey);
  return { ...rest, secretRef };
}
