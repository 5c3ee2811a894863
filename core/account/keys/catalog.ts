import { type Bytes, base64urlDecode, base64urlEncode, decodeUtf8 } from '@/core/text';
import { boundLabel, keyLabels } from './labels';
import { openSealed, seal, subtle } from './primitives';

/** The songs a device shares. Another device wrote it: each song is checked by who reads it. */
export interface CatalogDocument {
  v: 1;
  device: string;
  at: number;
  songs: unknown[];
}

/** A long list is given as text, which its writer puts together without holding up the page. */
export async function sealCatalog(
  key: CryptoKey,
  deviceId: string,
  revision: number,
  document: CatalogDocument | Blob,
  { gzip = 'CompressionStream' in globalThis } = {},
): Promise<string> {
  const plain = document instanceof Blob ? document : new Blob([JSON.stringify(document)]);
  const bytes = gzip
    ? await pipe(plain, new CompressionStream('gzip'))
    : new Uint8Array(await plain.arrayBuffer());
  return base64urlEncode(await seal(key, bytes, catalogLabel(deviceId, revision)));
}

export async function openCatalog(
  key: CryptoKey,
  deviceId: string,
  revision: number,
  sealed: string,
): Promise<CatalogDocument> {
  const bytes = await openBytes(key, catalogLabel(deviceId, revision), sealed);
  const document = JSON.parse(decodeUtf8(isGzip(bytes) ? await decompress(bytes) : bytes));
  if (document?.v !== 1 || !Array.isArray(document.songs))
    throw new Error('Unknown song list format');
  if (document.device !== deviceId) throw new Error('This song list belongs to another device');
  return document;
}

const catalogLabel = (deviceId: string, revision: number) =>
  boundLabel(keyLabels.catalog, deviceId, revision);

async function openBytes(key: CryptoKey, label: string, sealed: string): Promise<Bytes> {
  subtle();
  try {
    return await openSealed(key, base64urlDecode(sealed), label);
  } catch {
    throw new Error('This song list was not made with your account key');
  }
}

const isGzip = (bytes: Bytes) => bytes[0] === 0x1f && bytes[1] === 0x8b;

async function decompress(bytes: Bytes): Promise<Bytes> {
  if (!('DecompressionStream' in globalThis))
    throw new Error('This browser cannot read the song list');
  return pipe(new Blob([bytes]), new DecompressionStream('gzip'));
}

async function pipe(bytes: Blob, through: CompressionStream | DecompressionStream): Promise<Bytes> {
  const stream = bytes.stream().pipeThrough(through);
  return new Uint8Array(await new Response(stream).arrayBuffer());
}
