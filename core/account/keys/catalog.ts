import { nextTask } from '@/core/flow';
import { type Bytes, base64urlDecode, base64urlEncode, decodeUtf8, encodeUtf8 } from '@/core/text';
import { boundLabel, keyLabels } from './labels';
import { openSealed, seal, subtle } from './primitives';

/** The songs a device shares. Another device wrote it: each song is checked by who reads it. */
export interface CatalogDocument {
  v: 1;
  device: string;
  at: number;
  songs: unknown[];
}

/** Three bytes are four letters: so the pieces of a text join without fill. */
const pieceBytes = 3 * 2 ** 15;

/**
 * The document comes as JSON in pieces, and goes as one text: a long list in a single string would
 * hold up the page at every step.
 */
export async function sealCatalog(
  key: CryptoKey,
  deviceId: string,
  revision: number,
  json: Iterable<string>,
  { gzip = 'CompressionStream' in globalThis } = {},
): Promise<Blob> {
  const through = gzip ? new CompressionStream('gzip') : new TransformStream();
  const bytes = await pipe(encoded(json), through);
  const sealed = await seal(key, bytes, catalogLabel(deviceId, revision));
  const texts: Blob[] = [];
  for (const piece of piecesOf(sealed)) {
    await nextTask();
    texts.push(new Blob([base64urlEncode(piece)]));
  }
  return new Blob(texts);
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
  return pipe(piecesOf(bytes), new DecompressionStream('gzip'));
}

function* encoded(texts: Iterable<string>): Generator<Bytes> {
  for (const text of texts) yield encodeUtf8(text);
}

function* piecesOf(bytes: Bytes): Generator<Bytes> {
  for (let at = 0; at < bytes.length; at += pieceBytes) yield bytes.subarray(at, at + pieceBytes);
}

/** Browsers compress on the page's own thread, which answers the listener between the pieces. */
async function pipe(
  pieces: Iterable<Bytes>,
  { readable, writable }: GenericTransformStream,
): Promise<Bytes> {
  const writer = writable.getWriter();
  const write = async () => {
    for (const piece of pieces) {
      await writer.write(piece);
      await nextTask();
    }
    await writer.close();
  };
  const [joined] = await Promise.all([new Response(readable).arrayBuffer(), write()]);
  return new Uint8Array(joined);
}
