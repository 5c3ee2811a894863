import { isNative } from '@/core/platform';
import { googleApi, isTimeout, perAccount, platformFetch, serverClient } from '@/core/server';

const readTimeoutMs = 12_000;
const pieceBytes = 256 * 1024;

const account = perAccount(() => ({}));

/** A source that only the account server can read. */
export async function fromServer<Answer>(ask: () => Promise<Answer>): Promise<Answer> {
  if (!serverClient.ready) throw new Error('offline');
  const asked = account();
  const answer = await ask();
  // Somebody else's mail by now.
  if (asked !== account()) throw new Error('offline');
  return answer;
}

/** Whether feeds of other sites can be read here at all. */
export const canFetchFeeds = (): boolean => isNative || serverClient.ready;

/** The text behind a feed or calendar link; fails with a sentence for the listener. */
export async function fetchFeedText(link: string): Promise<string> {
  // Calendar programs offer their links under a scheme of their own.
  const address = link.trim().replace(/^webcals?:/i, 'https:');
  if (!isNative && serverClient.ready) return (await googleApi.fetchText(address)).text;
  const host = URL.canParse(address) ? new URL(address).host : address;
  const signal = AbortSignal.timeout(readTimeoutMs);
  let response: Response;
  try {
    response = await platformFetch(address, { signal });
  } catch (error) {
    if (isNative) throw error;
    if (isTimeout(error)) throw new Error(`${host} took too long to answer`);
    throw new Error(
      `${host} does not let web apps read it directly. Sign in so your Tembrel server can fetch it for you.`,
    );
  }
  if (!response.ok) throw new Error(`${host} answered ${response.status}`);
  return textInPieces(await response.blob(), response.headers.get('content-type') ?? '');
}

/** By the byte order mark, the header or the XML's own first line, in this order. */
async function decoderFor(body: Blob, contentType: string): Promise<TextDecoder> {
  const head = new Uint8Array(await body.slice(0, 256).arrayBuffer());
  const [first, second] = head;
  if (first === 0xff && second === 0xfe) return new TextDecoder('utf-16le');
  if (first === 0xfe && second === 0xff) return new TextDecoder('utf-16be');
  if (first === 0xef && second === 0xbb) return new TextDecoder();
  const opening = String.fromCharCode(...head);
  const [, charset = ''] =
    /charset\s*=\s*["']?([\w.:-]+)/i.exec(contentType) ??
    /^\s*<\?xml[^>]*\sencoding\s*=\s*["']([\w.:-]+)/i.exec(opening) ??
    [];
  try {
    return new TextDecoder(charset || 'utf-8');
  } catch {
    return new TextDecoder();
  }
}

/** Reading a calendar of some megabytes at once would hold the page up. */
async function textInPieces(body: Blob, contentType: string): Promise<string> {
  const decoder = await decoderFor(body, contentType);
  let text = '';
  for (let at = 0; at < body.size; at += pieceBytes) {
    const piece = await body.slice(at, at + pieceBytes).arrayBuffer();
    text += decoder.decode(piece, { stream: true });
  }
  return text + decoder.decode();
}
