import { breather } from '@/core/flow';
import { base64Decode } from '@/core/platform';
import { decodeUtf8 } from '@/core/text';
import { type BackupHeader, backupFormat, backupVersion } from './contents';

/** A line of the file. Where it holds a stored song or cover, the bytes are still to be read. */
export interface BackupLine {
  t?: unknown;
  r?: Record<string, unknown>;
  b64?: Blob;
}

export const backupTexts = {
  foreign: 'This is not a Tembrel backup file',
  newer: 'This backup was made by a newer Tembrel. Update first.',
  empty: 'The backup file is empty',
  damaged: 'The backup file is damaged',
  noSpace: 'There is not enough space on this device for this backup',
};

const readBytes = 4 * 1024 * 1024;
/** A multiple of 4: base64 can be cut there. */
const base64Slice = 2 * 1024 * 1024;

/** Hands on every record in order. A song is never in memory as a whole. */
export async function readBackup(
  file: Blob,
  onLine: (line: BackupLine) => unknown,
): Promise<BackupHeader> {
  let header: BackupHeader | undefined;
  const breathe = breather();
  for await (const text of linesOf(file)) {
    await breathe();
    const line = typeof text === 'string' ? parseLine(text) : await parseLongLine(text);
    if (line === undefined) continue;
    if (header) {
      await onLine(line);
      continue;
    }
    const { records, ...rest } = line as unknown as BackupHeader & { records?: PlainLine[] };
    header = checkHeader(rest);
    // Written by another program as one long line.
    if (Array.isArray(records)) for (const record of records) await onLine(withBytes(record));
  }
  if (!header) throw new Error(backupTexts.empty);
  return header;
}

type PlainLine = Omit<BackupLine, 'b64'> & { b64?: unknown };

function checkHeader(header: BackupHeader): BackupHeader {
  if (header.format !== backupFormat) throw new Error(backupTexts.foreign);
  if (header.version > backupVersion) throw new Error(backupTexts.newer);
  return header;
}

/** A line too long to be read at once comes as its part of the file. */
async function* linesOf(file: Blob): AsyncGenerator<string | Blob> {
  let start = 0;
  for (let at = 0; at < file.size; at += readBytes) {
    const bytes = new Uint8Array(await file.slice(at, at + readBytes).arrayBuffer());
    const isLast = at + readBytes >= file.size;
    let end = bytes.indexOf(10);
    while (end >= 0 || (isLast && start < file.size)) {
      const stop = end >= 0 ? at + end : file.size;
      // A line that began in an earlier piece is read anew, in the way that suits its length.
      if (start >= at) yield decodeUtf8(bytes.subarray(start - at, stop - at));
      else if (stop - start < readBytes) yield await file.slice(start, stop).text();
      else yield file.slice(start, stop);
      start = stop + 1;
      end = end >= 0 ? bytes.indexOf(10, end + 1) : -1;
    }
  }
}

const recordsStart = '"records":[';

function parseLine(text: string): BackupLine | undefined {
  let line = text.trim();
  if (line.endsWith(',')) line = line.slice(0, -1);
  if (!line || line === ']}' || line === ']') return undefined;
  if (line.endsWith(recordsStart))
    line = `${line.slice(0, -recordsStart.length).replace(/,\s*$/, '')}}`;
  return withBytes(parseJson(line));
}

function parseJson(text: string): PlainLine {
  try {
    const value = JSON.parse(text);
    if (value && typeof value === 'object') return value;
  } catch {
    // Told below.
  }
  throw new Error(backupTexts.damaged);
}

const withBytes = (line: PlainLine): BackupLine => ({
  ...line,
  b64: typeof line.b64 === 'string' ? new Blob([line.b64]) : undefined,
});

const bytesStart = ',"b64":"';
/** More than a record has beside its bytes. */
const headBytes = 64 * 1024;

async function parseLongLine(range: Blob): Promise<BackupLine | undefined> {
  const head = await range.slice(0, headBytes).text();
  const tail = await range.slice(-8).text();
  const from = head.indexOf(bytesStart);
  const end = /"\}\s*,?\s*$/.exec(tail);
  if (!head.startsWith('{"t":"blob"') || from < 0 || !end) return parseLine(await range.text());
  const encodedStart = new Blob([head.slice(0, from + bytesStart.length)]).size;
  const b64 = range.slice(encodedStart, range.size - end[0].length);
  return { ...withBytes(parseJson(`${head.slice(0, from)}}`)), b64 };
}

/** The bytes of a song or cover, piece by piece. */
export async function decodeStored(b64: Blob, onBytes: (bytes: BlobPart) => void): Promise<void> {
  for (let at = 0; at < b64.size; at += base64Slice) {
    const text = await b64.slice(at, at + base64Slice).text();
    if (text.length % 4) throw new Error(backupTexts.damaged);
    try {
      onBytes(base64Decode(text));
    } catch {
      throw new Error(backupTexts.damaged);
    }
  }
}
