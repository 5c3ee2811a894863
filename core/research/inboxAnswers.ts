import { changeKv, getKv } from '@/core/db';
import type { InboxItem } from '@/core/headsup';
import { isQuestion } from '@/core/text';
import type { CallInAnswer } from './types';

const kvId = 'agent:answers';
const maxCount = 100;
/** How long a question may wait for its answer before the hosts take it up as it is. */
const holdMs = 3 * 60_000;

/** By inbox item id. */
export type InboxAnswers = Record<string, CallInAnswer>;

export async function inboxAnswers(): Promise<InboxAnswers> {
  return (await getKv<InboxAnswers>(kvId))?.value ?? {};
}

export async function saveInboxAnswer(id: string, answer: CallInAnswer): Promise<void> {
  await changeKv<InboxAnswers>(kvId, (stored) =>
    Object.fromEntries(Object.entries({ ...stored, [id]: answer }).slice(-maxCount)),
  );
}

/** A note from the listener's AI app that asks the hosts something. */
export function isQuestionNote({ kind, text }: Pick<InboxItem, 'kind' | 'text'>): boolean {
  return kind === 'note' && isQuestion(text);
}

/** Keeps new questions out of a break until they are answered, so that the hosts can say it. */
export async function holdQuestions(
  inbox: readonly InboxItem[] | undefined,
  now = Date.now(),
): Promise<{ inbox?: InboxItem[]; answers: InboxAnswers }> {
  if (!inbox?.length) return { inbox: inbox && [...inbox], answers: {} };
  const stored = await inboxAnswers();
  const kept = inbox.filter(
    (item) => !isQuestionNote(item) || stored[item.id] || now - item.createdAt > holdMs,
  );
  const answers = Object.fromEntries(
    kept.flatMap(({ id }) => (stored[id] ? [[id, stored[id]]] : [])),
  );
  return { inbox: kept.length > 0 ? kept : undefined, answers };
}
