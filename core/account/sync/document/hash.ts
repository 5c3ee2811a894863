import { canonicalJson } from '@/core/text';
import { recordsOf, type SyncDoc, syncedLists } from './types';

/** Tells whether two documents say the same, whatever the order of their records. */
export function docHash(doc: SyncDoc): string {
  const sorted = syncedLists.map((list) => [
    list,
    recordsOf(doc, list).toSorted((a, b) => (a.id < b.id ? -1 : a.id > b.id ? 1 : 0)),
  ]);
  return fnv1a64(canonicalJson({ ...doc, ...Object.fromEntries(sorted) }));
}

/**
 * In four limbs of 16 bits: whole numbers of that size multiply exactly and fast, where big ones
 * would hold up the page for a document with pictures.
 */
export function fnv1a64(text: string): string {
  let a = 0x2325;
  let b = 0x8422;
  let c = 0x9ce4;
  let d = 0xcbf2;
  for (let at = 0; at < text.length; at++) {
    a ^= text.charCodeAt(at);
    // Times 2^40 + 0x1b3; the high part only reaches the upper two limbs.
    const a2 = a * 0x1b3;
    const b2 = b * 0x1b3 + (a2 >>> 16);
    const c2 = c * 0x1b3 + (a << 8) + (b2 >>> 16);
    d = (d * 0x1b3 + (b << 8) + (c2 >>> 16)) & 0xffff;
    a = a2 & 0xffff;
    b = b2 & 0xffff;
    c = c2 & 0xffff;
  }
  const [high, low] = [BigInt(d * 0x1_0000 + c), BigInt(b * 0x1_0000 + a)];
  return ((high << 32n) | low).toString(36);
}
