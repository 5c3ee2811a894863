import { matchWords, sameWord } from './matchWords';

/** What some words mean among things that have a text and an id. */
export type Found<T> = { none: true } | { one: T } | { many: T[] };

/** One rule for tasks, events, invitations and list items: by id, by the whole text, by shared words. */
export function findByWords<T>(
  words: string,
  items: readonly T[],
  idOf: (item: T) => string,
  textOf: (item: T) => string,
): Found<T> {
  const said = words.trim();
  if (!said) return { none: true };
  const byId = items.find((item) => idOf(item) === said || idOf(item).endsWith(`:${said}`));
  if (byId) return { one: byId };

  const plain = (text: string) => text.trim().toLowerCase();
  const [same, ...others] = items.filter((item) => plain(textOf(item)) === plain(said));
  if (same && !others.length) return { one: same };

  const query = matchWords(said);
  if (!query.length) return { none: true };
  const scored = items.map((item) => {
    const text = matchWords(textOf(item));
    return { item, hits: query.filter((q) => text.some((word) => sameWord(q, word))).length };
  });
  const most = Math.max(0, ...scored.map(({ hits }) => hits));
  if (!most || most < Math.ceil(query.length / 2)) return { none: true };
  const best = scored.filter(({ hits }) => hits === most).map(({ item }) => item);
  return best.length === 1 && best[0] !== undefined ? { one: best[0] } : { many: best.slice(0, 4) };
}
