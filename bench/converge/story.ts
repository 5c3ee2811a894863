import type { DeviceView, Edited } from './orders';

/** When something last happened, by the clocks of the devices. */
class Times extends Map<string, number> {
  note(key: string, at: number): void {
    this.set(key, Math.max(at, this.get(key) ?? 0));
  }
}

/** What became of each edit: who wrote it, and what was written over it by somebody who saw it. */
export class Story {
  readonly #replaced = new Map<string, Times>();
  readonly #deleted = new Times();
  readonly #written = new Set<string>();
  /** By playlist and song: of which times the two were. */
  readonly #added = new Map<string, { record: string; song: string; at: number; songAt: number }>();
  readonly #removed = new Times();

  tell({ record, before, after, added, removed, at = 0, songAt = 0 }: Edited): void {
    const song = added ?? removed;
    if (song) {
      const member = `${record} ${song}`;
      if (removed) this.#removed.note(member, at);
      else this.#added.set(member, { record, song, at, songAt });
      return;
    }
    // A playlist that was deleted comes back where its songs were changed elsewhere, later, and as it
    // was there. Every other record comes back with a new edit only.
    // What every device begins with belongs to nobody: the account's stays where they first meet.
    const isOurs = before && /^[ABC]\d+$/.test(before);
    const isPlaylist = record.startsWith('playlists:');
    if (isOurs && (after || !isPlaylist)) {
      const replaced = this.#replaced.get(record) ?? new Times();
      this.#replaced.set(record, replaced);
      replaced.note(before, isPlaylist ? at : Number.POSITIVE_INFINITY);
    }
    if (after) this.#written.add(record);
    else this.#deleted.note(record, at);
  }

  /** The first thing that was lost, or came back; nothing when all is well. */
  fault({ tokens, members }: DeviceView): string | undefined {
    for (const record of this.#written)
      if (!(record in tokens) && !this.#deleted.has(record))
        return `${record} is gone, and nobody deleted it`;
    for (const [record, token = ''] of Object.entries(tokens)) {
      const replacedAt = this.#replaced.get(record)?.get(token) ?? 0;
      if (replacedAt > (this.#deleted.get(record) ?? 0))
        return `${record} is back at "${token}", which was changed later`;
    }
    for (const [member, { record, song, at, songAt }] of this.#added) {
      const list = members[record];
      // Who deletes a playlist or a song undoes what was done with it before, also where another
      // device keeps it by an edit of its own.
      const isUndone =
        (this.#deleted.get(record) ?? 0) >= at ||
        (this.#deleted.get(`songs:${song}`) ?? 0) >= songAt;
      if (list && !list.includes(song) && !isUndone && !this.#removed.has(member))
        return `${record} lost ${song}`;
    }
    for (const [member, at] of this.#removed) {
      const [record = '', song = ''] = member.split(' ');
      const isUndone = (this.#deleted.get(record) ?? 0) >= at || this.#added.has(member);
      if (members[record]?.includes(song) && !isUndone) return `${record} has ${song} again`;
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
