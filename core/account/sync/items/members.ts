/** The songs of one playlist as two devices have them, by the list that both knew last. */
export function mergeMembers(
  last: readonly string[] | undefined,
  local: readonly string[],
  incoming: readonly string[],
): string[] {
  if (!last) return withNews(incoming, local, () => true);
  const before = new Set(last);
  const [here, there] = [new Set(local), new Set(incoming)];
  const isNew = (key: string) => !before.has(key);
  const keptOrder = sameKeys(
    incoming.filter((key) => before.has(key)),
    last.filter((key) => there.has(key)),
  );
  // Who alone moved songs around is right about their order.
  if (keptOrder)
    return withNews(
      local.filter((key) => isNew(key) || there.has(key)),
      incoming,
      isNew,
    );
  return withNews(
    incoming.filter((key) => isNew(key) || here.has(key)),
    local,
    isNew,
  );
}

/** Puts what the other list has more after the neighbour that it has there. */
function withNews(
  list: readonly string[],
  other: readonly string[],
  isNew: (key: string) => boolean,
): string[] {
  const after = new Map<string | undefined, string[]>();
  const known = new Set(list);
  let neighbour: string | undefined;
  for (const key of other) {
    if (known.has(key)) neighbour = key;
    else if (isNew(key)) {
      known.add(key);
      const group = after.get(neighbour) ?? [];
      after.set(neighbour, group);
      group.push(key);
    }
  }
  if (!after.size) return [...list];
  const merged = [...(after.get(undefined) ?? [])];
  for (const key of list) {
    merged.push(key, ...(after.get(key) ?? []));
    after.delete(key);
  }
  return merged;
}

export const sameKeys = (a: readonly string[], b: readonly string[]): boolean =>
  a.length === b.length && a.every((key, at) => key === b[at]);
