export type Bytes = Uint8Array<ArrayBuffer>;

export const encodeUtf8 = (text: string): Bytes => new TextEncoder().encode(text);

export const decodeUtf8 = (bytes: AllowSharedBufferSource): string =>
  new TextDecoder().decode(bytes);

/** A text file of unknown origin: UTF-8, or what Windows programs wrote before it. */
export function decodeText(bytes: AllowSharedBufferSource): string {
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes);
  } catch {
    return new TextDecoder('windows-1252').decode(bytes);
  }
}

/** What newer browsers have: a song list of millions of letters takes the others a second. */
interface NativeBytes {
  toBase64?(options: { alphabet: 'base64url'; omitPadding: true }): string;
}
interface NativeBytesMaker {
  fromBase64?(text: string, options: { alphabet: 'base64url' }): Bytes;
}

/** A multiple of 3, so that the pieces join without fill, and few enough for one call's arguments. */
const pieceBytes = 24_570;

export function base64urlEncode(bytes: Uint8Array): string {
  const options = { alphabet: 'base64url', omitPadding: true } as const;
  const native = (bytes as NativeBytes).toBase64?.(options);
  if (native !== undefined) return native;
  let text = '';
  for (let at = 0; at < bytes.length; at += pieceBytes)
    text += btoa(String.fromCharCode(...bytes.subarray(at, at + pieceBytes)));
  return text.replaceAll('+', '-').replaceAll('/', '_').replace(/=+$/, '');
}

export function base64urlDecode(text: string): Bytes {
  if (typeof text !== 'string' || !/^[\w-]*$/.test(text) || text.length % 4 === 1)
    throw new Error('Not base64url');
  const native = (Uint8Array as NativeBytesMaker).fromBase64?.(text, { alphabet: 'base64url' });
  if (native) return native;
  const binary = atob(text.replaceAll('-', '+').replaceAll('_', '/'));
  const bytes = new Uint8Array(binary.length);
  for (let at = 0; at < binary.length; at++) bytes[at] = binary.charCodeAt(at);
  return bytes;
}

export const hexEncode = (bytes: Uint8Array): string =>
  Array.from(bytes, (byte) => byte.toString(16).padStart(2, '0')).join('');

export const randomBytes = (count: number): Bytes => crypto.getRandomValues(new Uint8Array(count));

/** Pages without https have no `crypto.subtle`. */
export const cryptoAvailable = () =>
  typeof crypto !== 'undefined' && !!crypto.subtle && !!crypto.getRandomValues;

export function concatBytes(...parts: Uint8Array[]): Bytes {
  const joined = new Uint8Array(parts.reduce((sum, part) => sum + part.length, 0));
  let at = 0;
  for (const part of parts) {
    joined.set(part, at);
    at += part.length;
  }
  return joined;
}
