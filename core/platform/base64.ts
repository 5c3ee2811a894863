/** Few enough for the arguments of one call. */
const sliceBytes = 32_768;

export function base64Encode(bytes: Uint8Array): string {
  let binary = '';
  for (let at = 0; at < bytes.length; at += sliceBytes)
    binary += String.fromCharCode(...bytes.subarray(at, at + sliceBytes));
  // Encoded in one go: slices encoded apart would have fill in between.
  return btoa(binary);
}

/** Throws when the text is no base64; white space in it is left out. */
export const base64Decode = (text: string): Uint8Array<ArrayBuffer> =>
  Uint8Array.from(atob(text.replace(/\s+/g, '')), (letter) => letter.charCodeAt(0));
