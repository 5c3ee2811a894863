/*
 * Turns the account server's answer, streamed or whole, into one ServerReply. While lines arrive,
 * their pieces go to onActivity for display; the "done" line then supplies the final text, and an
 * "error" line or an early end throws an ApiError.
 */
import { parseJson } from '@/core/text';
import { ApiError } from './apiError';
import { bodyLines } from './lines';
import type { ReplyActivity } from './thinkTags';

export interface ServerReply {
  text: string;
  model?: string;
  toolCalls?: { id?: string; name?: string; args?: unknown }[];
  reasoning?: string;
  reasoningTokens?: number;
  thoughtMs?: number;
}

type ReplyLine =
  | { t: 'reasoning'; d?: string }
  | { t: 'text'; d?: string; reset?: boolean }
  | { t: 'tool'; name: string }
  | ({ t: 'done' } & Partial<ServerReply>)
  | { t: 'error'; status?: number; code?: string; message?: string };

/** Reads a reply that the account server sends line by line; only its last line is the answer. */
export async function readServerReply(
  response: Response,
  onActivity: (event: ReplyActivity) => void = () => {},
  touch: () => void = () => {},
  onStarted: () => void = () => {},
): Promise<ServerReply> {
  // An answer that is not streamed is a single JSON object, and none of the callbacks are called
  // for it here.
  if (!response.headers.get('content-type')?.includes('ndjson')) {
    const { text = '', model, toolCalls }: Partial<ServerReply> = await response.json();
    return { text, model, toolCalls, reasoning: '' };
  }
  let reasoning = '';
  for await (const text of bodyLines(response, touch)) {
    const line = parseJson<ReplyLine>(text);
    // A line that gives no object, or one of an unlisted type, matches no case and is passed over.
    switch (line?.t) {
      case 'reasoning':
        // Called before the check for text, so an empty reasoning line also counts as a start. It
        // runs again for later lines.
        onStarted();
        if (!line.d) break;
        reasoning += line.d;
        onActivity({ kind: 'reasoning', text: line.d });
        break;
      case 'text':
        onStarted();
        onActivity({ kind: 'text', text: line.d ?? '', ...(line.reset && { reset: true }) });
        break;
      case 'tool':
        onStarted();
        onActivity({ kind: 'tool', name: line.name });
        break;
      case 'done': {
        const { text = '', model, toolCalls, reasoningTokens, thoughtMs } = line;
        // The reasoning is the sum of the pieces heard, as opposed to the text.
        return { text, model, toolCalls, reasoning, reasoningTokens, thoughtMs };
      }
      case 'error':
        throw new ApiError(
          line.status || 502,
          line.code || 'upstream_error',
          line.message || 'The model stopped with an error',
        );
    }
  }
  throw new ApiError(502, 'upstream_error', 'The answer stopped before it was complete');
}
