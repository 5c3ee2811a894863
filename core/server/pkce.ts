import { db, deleteKv, getKv, putKv } from '@/core/db';
import { base64urlEncode, encodeUtf8, randomBytes } from '@/core/text';

const validMs = 600_000;

/** A secret kept here and its fingerprint, which goes along with a sign-in that comes back by link. */
export async function makePkce(): Promise<{ verifier: string; challenge: string }> {
  const verifier = base64urlEncode(randomBytes(32));
  const digest = await crypto.subtle.digest('SHA-256', encodeUtf8(verifier));
  return { verifier, challenge: base64urlEncode(new Uint8Array(digest)) };
}

/** Keeps the secret in a record, where it outlasts a reload; gives its fingerprint. */
export async function storePkce(key: string): Promise<string> {
  const { verifier, challenge } = await makePkce();
  await putKv(key, { verifier, at: Date.now() });
  return challenge;
}

/** The stored secret, once only and not for long. */
export async function takePkce(key: string): Promise<string | undefined> {
  // Taken out with one step, so that a link can be used once only.
  const kept = await db.transaction('rw', db.kv, async () => {
    const record = await getKv<{ verifier: string; at: number }>(key);
    await deleteKv(key);
    return record?.value;
  });
  return kept && Date.now() - kept.at < validMs ? kept.verifier : undefined;
}
