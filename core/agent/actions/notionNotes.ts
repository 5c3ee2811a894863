import { askBrain, hostBrainFor, parseJsonLoose } from '@/core/brains';
import { type Brain, getSettings, type Station } from '@/core/db';
import { type InboxItem, pollInbox } from '@/core/headsup';
import {
  looksLikeNotionAsk,
  type NotionAsk,
  type NotionWrite,
  notionIntentPrompt,
  notionProblem,
  parseNotionAsk,
  readNotionIntent,
} from '@/core/radio';
import { ApiError, notionClient, serverClient } from '@/core/server';

const intentMs = 12_000;
const intentTokens = 160;
const wordsAtMost = 1_200;
const notesAtOnce = 2;

const isConnected = async () => (await getSettings()).connections.notion?.connected === true;

const brainOf = async (station: Pick<Station, 'hostIds'>) =>
  (await hostBrainFor(station).catch(() => undefined))?.brain;

/** What the words ask to be written, by a brain where there is one. */
async function askedFor(
  said: string,
  brain: Brain | undefined,
  signal?: AbortSignal,
): Promise<NotionAsk | undefined> {
  if (!looksLikeNotionAsk(said)) return undefined;
  if (brain) {
    try {
      const reply = await askBrain(
        brain,
        {
          system: notionIntentPrompt,
          messages: [{ role: 'user', content: said.slice(0, wordsAtMost) }],
          json: true,
          maxTokens: intentTokens,
        },
        { timeoutMs: intentMs, signal },
      );
      const intent = readNotionIntent(parseJsonLoose(reply), said);
      if (intent) return intent === 'none' ? undefined : intent;
    } catch (error) {
      if (signal?.aborted) throw error;
    }
  }
  return parseNotionAsk(said);
}

/** Writes to the page that the listener picked for the hosts; a failure comes as a host can say it. */
export async function writeToNotion(ask: NotionAsk): Promise<NotionWrite> {
  const failed = (code?: string): NotionWrite => ({
    ...ask,
    from: 'call',
    ok: false,
    problem: notionProblem(code),
  });
  if (!serverClient.ready) return failed('offline');
  try {
    const { ok, pageTitle, code } = await notionClient.write({ ...ask, source: 'call' });
    return ok ? { ...ask, from: 'call', ok, pageTitle } : failed(code);
  } catch (error) {
    return failed(error instanceof ApiError ? error.code : undefined);
  }
}

/** Writes what a caller asked to have in their Notion; nothing when they asked for none of that. */
export async function notionFromCall(
  said: string,
  station: Station,
  signal?: AbortSignal,
): Promise<NotionWrite | undefined> {
  if (!looksLikeNotionAsk(said)) return undefined;
  if (!(await isConnected())) {
    const ask = /\bnotion\b/i.test(said) ? parseNotionAsk(said) : undefined;
    return ask && { ...ask, from: 'call', ok: false, problem: notionProblem('not_configured') };
  }
  const ask = await askedFor(said, await brainOf(station), signal);
  return ask && writeToNotion(ask);
}

/** The first note of the listener's AI app that asks for something in Notion. */
export async function notionFromAiApp(
  station: Station,
): Promise<{ item: InboxItem; ask: NotionAsk } | undefined> {
  if (!(await isConnected())) return undefined;
  const { aiApps } = (await getSettings()).connections;
  const items = (await pollInbox(aiApps?.enabled !== false)).filter(
    ({ kind, text }) => (kind === 'note' || kind === 'segment') && looksLikeNotionAsk(text),
  );
  if (items.length === 0) return undefined;
  const brain = await brainOf(station);
  for (const item of items.slice(0, notesAtOnce)) {
    const ask = await askedFor(item.text, brain);
    if (ask) return { item, ask };
  }
  return undefined;
}
