import { sourceStatus } from '@/core/headsup';

/** Why a source could not be read, for the listener. */
export function fetchErrorText(message: string): string {
  if (message === 'offline') return 'Needs you signed in and online.';
  if (/aborted|timeout|timed out/i.test(message)) return 'It took too long to answer.';
  const code = /\b(?:HTTP|answered)\b\D*(\d{3})/i.exec(message)?.[1];
  return code ? `The site said no (${code}).` : message;
}

/** When the last of the sources was read, and why the first one that failed did. */
export async function sourceFetchStatus(
  keys: readonly string[],
  nameOf: (key: string) => string,
): Promise<{ fetchedAt?: number; error?: string }> {
  const statuses = await Promise.all(
    keys.map(async (key) => ({ name: nameOf(key), ...(await sourceStatus(key)) })),
  );
  const times = statuses.flatMap(({ fetchedAt }) => fetchedAt ?? []);
  const failed = statuses.find(({ error }) => error);
  const text = fetchErrorText(failed?.error ?? '');
  const isNamed = !failed?.name || text.startsWith(failed.name);
  return {
    ...(times.length > 0 && { fetchedAt: Math.max(...times) }),
    ...(failed && { error: isNamed ? text : `${failed.name}: ${text}` }),
  };
}
