import type { DeviceView, Edited } from './orders';

/** What became of each edit: who wrote it, and what was written over it by somebody who saw it. */
export class Story {
  readonly #replaced = new Map<string, Set<string>>();
  readonly #deleted = new Set<string>();
  readonly #written = new Set<string>();
  readonly #added = new Map<string, Set<string>>();
  readonly #removed = new Map<string, Set<string>>();

  tell({ record, before, after, added, removed, outOf = [] }: Edited): void {
    const note = (map: Map<string, Set<string>>, value: string, of = record) => {
      map.set(of, (map.get(of) ?? new Set()).add(value));
    };
    // Who deletes a song takes it out of the playlists, also where the song itself outlives that.
    for (const playlist of outOf) note(this.#removed, record.slice('songs:'.length), playlist);
    if (added) note(this.#added, added);
    if (removed) note(this.#removed, removed);
    if (added || removed) return;
    // A playlist that was deleted here comes back where its songs were changed elsewhere, later.
    // What every device begins with belongs to nobody: the account's stays where they first meet.
    const isOurs = before && /^[ABC]\d+$/.test(before);
    if (isOurs && (after || !record.startsWith('playlists:'))) note(this.#replaced, before);
    if (after) this.#written.add(record);
    else this.#deleted.add(record);
  }

  /** The first thing that was lost, or came back; nothing when all is well. */
  fault({ tokens, members }: DeviceView): string | undefined {
    for (const record of this.#written)
      if (!(record in tokens) && !this.#deleted.has(record))
        return `${record} is gone, and nobody deleted it`;
    for (const [record, token] of Object.entries(tokens))
      if (token && this.#replaced.get(record)?.has(token))
        return `${record} is back at "${token}", which was changed later`;
    for (const [record, songs] of Object.entries(members)) {
      const removed = this.#removed.get(record);
      for (const song of this.#added.get(record) ?? [])
        if (!songs.includes(song) && !removed?.has(song) && `songs:${song}` in tokens)
          return `${record} lost ${song}`;
      const back = songs.find((song) => removed?.has(song) && !this.#added.get(record)?.has(song));
      if (back) return `${record} has ${back} again`;
    }
    return undefined;
  }
}

/** What two devices have differently. */
export function firstDifference(a: DeviceView, b: DeviceView): string | undefined {
  for (const part of ['records', 'members'] as const)
    for (const key of new Set([...Object.keys(a[part]), ...Object.keys(b[part])])) {
      const [one, other] = [a, b].map((view) => textOf(view[part][key]));
      if (one !== other) return `${key}\n  ${one}\n  ${other}`;
    }
  return undefined;
}

const textOf = (value: unknown): string =>
  JSON.stringify(value, (_, inner) =>
    inner && typeof inner === 'object' && !Array.isArray(inner)
      ? Object.fromEntries(Object.entries(inner).sort(([x], [y]) => (x < y ? -1 : 1)))
      : inner,
  ) ?? 'nothing';
