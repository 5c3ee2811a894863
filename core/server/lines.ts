import { withFallback } from '@/core/flow';

/**
 * The lines of a body as it arrives; a chunk may end anywhere, also inside a letter. Leaving the
 * loop early cancels the rest.
 */
export async function* bodyLines(
  response: Response,
  onData: () => void,
  /** How long the next chunk may take, asked before each; then the body ends. */
  patienceMs: () => number | undefined = () => undefined,
): AsyncGenerator<string> {
  const reader = response.body?.getReader();
  if (!reader) return;
  const late = { done: true, value: undefined };
  const decoder = new TextDecoder();
  let rest = '';
  try {
    for (let done = false; !done; ) {
      const limitMs = patienceMs();
      const next = reader.read();
      const chunk = await (limitMs === undefined ? next : withFallback(next, limitMs, late));
      done = chunk.done;
      if (!done) onData();
      const lines = (rest + decoder.decode(chunk.value, { stream: !done })).split('\n');
      rest = done ? '' : (lines.pop() ?? '');
      for (const line of lines) yield line.replace(/\r$/, '');
    }
  } finally {
    reader.cancel().catch(() => {});
  }
}
