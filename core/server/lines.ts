/**
 * The lines of a body as it arrives; a chunk may end anywhere, also inside a letter. Leaving the
 * loop early cancels the rest.
 */
export async function* bodyLines(response: Response, onData: () => void): AsyncGenerator<string> {
  const reader = response.body?.getReader();
  if (!reader) return;
  const decoder = new TextDecoder();
  let rest = '';
  try {
    for (let done = false; !done; ) {
      const chunk = await reader.read();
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
