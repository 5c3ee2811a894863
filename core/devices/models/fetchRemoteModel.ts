/*
 * Sends a model request over a link to another device and gives the answer back as an ordinary
 * `Response`. The link is opened first, and its failures get the codes that callers of a model
 * see. The frames that then arrive are queued, and the body's stream takes them from the queue as
 * the caller reads. Before the head has arrived a failure rejects the promise; after it, the
 * failure surfaces in the stream.
 */
import type { ProviderKind, RelayRequest } from '@/core/brains';
import { abortable } from '@/core/flow';
import { errorMessage } from '@/core/text';
import { CodedError } from '../codedError';
import type { DeviceLink } from '../links/deviceLink';
import type { LinkOpener } from '../links/deviceLinks';
import { LinkError } from '../links/linkError';

/** Its code is that of the link or of the other device's answer. */
class ModelFetchError extends CodedError {
  override readonly name = 'ModelFetchError';
}

const windowBytes = 1_048_576;
/**
 * 50 MiB, counted over the whole answer and not over what is held at one time.
 */
const maxAnswerBytes = 52_428_800;
/**
 * Counted in pieces, not bytes: the stream pulls ahead until four of them wait for the reader.
 */
const heldPieces = 4;

/** Asks a model that runs on another device, as if it were asked directly. */
export async function fetchRemoteModel(
  links: LinkOpener,
  deviceId: string,
  provider: { kind: ProviderKind; id: string },
  request: RelayRequest,
  signal?: AbortSignal,
): Promise<Response> {
  signal?.throwIfAborted();
  const link = await abortable(links.ensure(deviceId, 'models').catch(linkFailed), signal);
  if (!link.canFetch) {
    throw new ModelFetchError('not_supported', 'The other device needs a newer Tembrel');
  }
  if (!link.hello?.models) {
    throw new ModelFetchError('not_allowed', 'The other device does not share its models');
  }
  return ask(link, provider, request, signal);
}

/**
 * Only `not_sharing` is renamed; other link codes pass through, and an error that is no
 * `LinkError` counts as `unreachable`.
 */
function linkFailed(error: unknown): never {
  if (!(error instanceof LinkError)) throw new ModelFetchError('unreachable', errorMessage(error));
  const code = error.code === 'not_sharing' ? 'not_allowed' : error.code;
  throw new ModelFetchError(code, error.message);
}

function ask(
  link: DeviceLink,
  provider: { kind: ProviderKind; id: string },
  { body, ...request }: RelayRequest,
  signal?: AbortSignal,
): Promise<Response> {
  return new Promise((resolve, reject) => {
    const pieces: Uint8Array[] = [];
    let bytes = 0;
    let ended = false;
    let failure: unknown;
    let wake = () => {};
    let stream: ReadableStreamDefaultController<Uint8Array> | undefined;

    // Ends the answer with or without an error. The wake at the end matters: a `pull` that waits
    // for a piece would otherwise never learn that none will come.
    const settle = (error?: unknown) => {
      ended = true;
      failure = error;
      signal?.removeEventListener('abort', stop);
      // Once the answer has begun, this changes nothing.
      if (error) reject(error);
      wake();
    };
    // An abort drops what is queued and breaks the stream at once, unlike a failure of the link,
    // which lets the queued pieces be read first.
    const stop = () => {
      reading.cancel();
      pieces.length = 0;
      settle(signal?.reason);
      stream?.error(signal?.reason);
    };
    const source: UnderlyingDefaultSource<Uint8Array> = {
      start(controller) {
        stream = controller;
      },
      async pull(controller) {
        while (!pieces.length && !ended) {
          await new Promise<void>((go) => {
            wake = go;
          });
        }
        // The queue goes before the ending. With two pieces waiting and a failure noted, the
        // reader gets both pieces and then the error.
        const piece = pieces.shift();
        if (piece) {
          controller.enqueue(piece);
          // The other device sends as fast as the answer is read.
          reading.consumed(piece.length);
        } else if (failure) controller.error(failure);
        else controller.close();
      },
      cancel() {
        reading.cancel();
        settle();
      },
    };
    const reading = link.fetch({ provider, ...request, window: windowBytes }, body, {
      resp({ status, headers }) {
        // A second head is ignored once the first one has handed out a stream.
        if (stream) return;
        // `Response` throws when one of these statuses is given a body, even an empty stream.
        const hasBody = ![204, 205, 304].includes(status);
        try {
          const answer = hasBody ? new ReadableStream(source, { highWaterMark: heldPieces }) : null;
          // A response can't have the status of an answer that is still to come.
          resolve(new Response(answer, { status: status < 200 ? 502 : status, headers }));
        } catch {
          // A header may hold what no header can.
          reading.cancel();
          settle(new ModelFetchError('bad_answer', 'Its answer could not be read'));
        }
      },
      data(piece) {
        bytes += piece.length;
        if (bytes > maxAnswerBytes) {
          reading.cancel();
          settle(new ModelFetchError('too_large', 'The answer is too large'));
          return;
        }
        // Copied, so what waits here does not depend on the buffer that the piece arrived in.
        pieces.push(piece.slice());
        wake();
      },
      end: () => settle(),
      error: (code, message) =>
        settle(new ModelFetchError(code === 'link_lost' ? 'unreachable' : code, message)),
    });
    signal?.addEventListener('abort', stop);
  });
}
