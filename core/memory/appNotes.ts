import { changeKv } from '@/core/db';
import type { InboxItem } from '@/core/headsup';
import { applyMemoryCommand } from './commands';
import { journalSaid } from './journal';
import { learnFromWords } from './learning';

/** Takes in each note of the listener's AI app once: into the journal, and into memory. */
export async function takeAppNotes(
  items: readonly InboxItem[],
  stationId?: string,
  /** An agent's turn handles the notes, so that memory only has to journal them. */
  { agent }: { agent?: boolean } = {},
): Promise<void> {
  const notes = items.filter(({ kind, text }) => kind === 'note' && text.trim());
  if (!notes.length) return;
  let fresh = notes;
  await changeKv<string[]>('memory:inbox', (seen = []) => {
    fresh = notes.filter(({ id }) => !seen.includes(id));
    return fresh.length ? [...seen, ...fresh.map(({ id }) => id)].slice(-200) : undefined;
  });
  for (const { text } of fresh) {
    await journalSaid(text, 'app');
    if (agent) continue;
    const outcome = await applyMemoryCommand(text, 'app').catch(() => undefined);
    if (!outcome) await learnFromWords(text, 'app', { stationId });
  }
}
