import {
  type Brain,
  getBrain,
  getKv,
  getVoiceProvider,
  putKv,
  type VoiceProvider,
} from '@/core/db';
import { apiRequest, serverClient } from './account';

/**
 * Tells one key from another without keeping any of it: FNV-1a over its letters, then the length.
 */
export function secretHash(key: string): string {
  let hash = 0x811c9dc5;
  for (let at = 0; at < key.length; at++) hash = Math.imul(hash ^ key.charCodeAt(at), 0x01000193);
  return (hash >>> 0).toString(36) + key.length;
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
  if (apiKey) {
    const marker = `sync:sent:${secretRef}`;
    // Another account, or one on another server, has not been given the key yet.
    const sent = [secretHash(apiKey), serverClient.session?.user.id, serverClient.baseUrl].join(
      ' ',
    );
    if ((await getKv(marker))?.value !== sent) {
      await apiRequest('PUT', `/api/secrets/${encodeURIComponent(secretRef)}`, { value: apiKey });
      await putKv(marker, sent);
    }
  }
  return { ...rest, secretRef };
}
