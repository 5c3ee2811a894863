/** Few enough for the arguments of one call. */
const sliceBytes = 32_768;

/** Newer browsers do it themselves, many times as fast. */
type Native = Partial<{
  toBase64(): string;
  fromBase64(text: string): Uint8Array<ArrayBuffer>;
}>;

export function base64Encode(bytes: Uint8Array): string {
  const native = (bytes as Native).toBase64?.();
  if (native !== undefined) return native;
  let binary = '';
  for (let at = 0; at < bytes.length; at += sliceBytes)
    binary += String.fromCharCode(...bytes.subarray(at, at + sliceBytes));
  // Encoded in one go: slices encoded apart would have fill in between.
  return btoa(binary);
}

/** Throws when the text is no base64; white space in it is left out. */
export function base64Decode(text: string): Uint8Array<ArrayBuffer> {
  const native = (Uint8Array as Native).fromBase64?.(text);
  if (native) return native;
  const binary = atob(text.replace(/\s+/g, ''));
  const bytes = new Uint8Array(binary.length);
  for (let at = 0; at < binary.length; at++) bytes[at] = binary.charCodeAt(at);
  return bytes;
}
