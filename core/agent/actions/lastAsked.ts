import { changeKv, getKv } from '@/core/db';
import type { Effect } from '@/core/radio';

/** What the listener has heard read back: only that can be answered with a yes. */
export interface HeardQuestions {
  at: number;
  /** The actions of the question that was read out last. */
  ids: string[];
  /** Those of earlier questions, newest first. */
  older?: string[];
}

const heardKey = 'agent:lastAsked';
const olderAtMost = 20;

const read = (value: Partial<HeardQuestions> | undefined): Required<HeardQuestions> => ({
  at: value?.at ?? 0,
  ids: value?.ids ?? [],
  older: value?.older ?? [],
});

async function rememberLastAsked(ids: readonly string[], at = Date.now()): Promise<void> {
  if (ids.length === 0) return;
  await changeKv<HeardQuestions>(heardKey, (value) => {
    const before = read(value);
    const older = [...before.ids, ...before.older].filter((id) => !ids.includes(id));
    return { at, ids: [...ids], older: older.slice(0, olderAtMost) };
  });
}

/** The listener has heard what the app asks: from now on their yes means that. */
export async function questionHeard({ kind, action, asks }: Effect): Promise<void> {
  if (kind === 'asked' && action) await rememberLastAsked(asks ?? [action.id]);
}

export async function heardQuestions(): Promise<Required<HeardQuestions>> {
  const record = await getKv<HeardQuestions>(heardKey).catch(() => undefined);
  return read(record?.value);
}
