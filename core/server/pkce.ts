import { base64urlEncode, encodeUtf8, randomBytes } from '@/core/text';

/** A secret kept here and its fingerprint, which goes along with a sign-in that comes back by link. */
export async function makePkce(): Promise<{ verifier: string; challenge: string }> {
  const verifier = base64urlEncode(randomBytes(32));
  const digest = await crypto.subtle.digest('SHA-256', encodeUtf8(verifier));
  return { verifier, challenge: base64urlEncode(new Uint8Array(digest)) };
}
