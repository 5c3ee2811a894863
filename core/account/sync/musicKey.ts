import { base64urlDecode, base64urlEncode, decodeUtf8, encodeUtf8 } from '@/core/text';
import { boundLabel, keyLabels } from '../keys/labels';
import { openSealed, seal } from '../keys/primitives';

/** The account key as the sync uses it. */
export interface SyncKey {
  keyId: string;
  /** The sub-key for what is synced. */
  key: CryptoKey;
  /** This device among those of the account. */
  deviceId: string;
}

type KeyProvider = () => Promise<SyncKey | undefined> | SyncKey | undefined;

const noKey: KeyProvider = () => undefined;
const listeners = new Set<() => void>();
let provider = noKey;

/** Whoever keeps the account key hands it in here; without it everything is synced unsealed. */
export function setMusicKeyProvider(next: KeyProvider = noKey): void {
  provider = next;
}

export function musicKeyChanged(): void {
  for (const listener of listeners) listener();
}

export function onMusicKeyChange(listener: () => void): () => void {
  listeners.add(listener);
  return () => void listeners.delete(listener);
}

export async function currentMusicKey(): Promise<SyncKey | undefined> {
  try {
    return (await provider()) ?? undefined;
  } catch (error) {
    console.warn('[tembrel] sync: no key for locked lists', error);
    return undefined;
  }
}

/** A value that only the account's devices can read. */
export interface Sealed {
  sealed: string;
}

export const isSealed = (data: unknown): data is Sealed =>
  typeof data === 'object' && data !== null && 'sealed' in data && typeof data.sealed === 'string';

const labelOf = (kind: string, id: string) => boundLabel(keyLabels.syncItem, kind, id);

export async function sealValue(
  { key }: SyncKey,
  kind: string,
  id: string,
  value: unknown,
): Promise<Sealed> {
  const bytes = await seal(key, encodeUtf8(JSON.stringify(value)), labelOf(kind, id));
  return { sealed: base64urlEncode(bytes) };
}

/** Nothing when it was sealed with another key, for another item, or is damaged. */
export async function openValue<Value>(
  { key }: SyncKey,
  kind: string,
  id: string,
  { sealed }: Sealed,
): Promise<Value | undefined> {
  try {
    const bytes = await openSealed(key, base64urlDecode(sealed), labelOf(kind, id));
    return JSON.parse(decodeUtf8(bytes)) as Value;
  } catch {
    return undefined;
  }
}

/** How long a sealed text of so many bytes is, as JSON. */
export const sealedLength = (bytes: number): number => 13 + Math.ceil(((28 + bytes) * 4) / 3);
