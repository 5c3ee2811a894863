import { db, type KvRecord } from '@/core/db';
import { batches } from '@/core/flow';

/** So many records are read at a time that the page doesn't feel it. */
const readAtOnce = 8;

/**
 * A large map, kept in the database in parts: a change writes one of them, where a single record
 * of 50,000 entries would hold up the page each time.
 */
export class PartedMap<Value> {
  readonly #values = new Map<string, { value: Value; part: number }>();
  /** The keys of each part. */
  #parts = new Map<number, Set<string>>();
  readonly #changed = new Set<number>();
  #last = 0;

  constructor(
    private readonly prefix: string,
    private readonly size: number,
  ) {}

  /** Something in it is not stored yet. */
  get isChanged(): boolean {
    return this.#changed.size > 0;
  }

  async load(): Promise<void> {
    this.#values.clear();
    this.#parts.clear();
    this.#changed.clear();
    this.#last = 0;
    const ids = await db.kv.where('id').startsWith(this.prefix).primaryKeys();
    for (const some of batches(ids, readAtOnce)) {
      for (const record of await db.kv.bulkGet(some)) {
        const entries = record?.value as [string, Value][] | undefined;
        if (!record || !Array.isArray(entries)) continue;
        const part = Number(record.id.slice(this.prefix.length));
        this.#last = Math.max(this.#last, part);
        this.#parts.set(part, new Set(entries.map(([key]) => key)));
        for (const [key, value] of entries) this.#values.set(key, { value, part });
      }
    }
  }

  get(key: string): Value | undefined {
    return this.#values.get(key)?.value;
  }

  has(key: string): boolean {
    return this.#values.has(key);
  }

  keys(): IterableIterator<string> {
    return this.#values.keys();
  }

  *entries(): Generator<[string, Value]> {
    for (const [key, { value }] of this.#values) yield [key, value];
  }

  set(key: string, value: Value): void {
    const known = this.#values.get(key);
    if (known && known.value === value) return;
    const part = known?.part ?? this.#room();
    this.#parts.get(part)?.add(key);
    this.#values.set(key, { value, part });
    this.#changed.add(part);
  }

  delete(key: string): void {
    const known = this.#values.get(key);
    if (!known) return;
    this.#values.delete(key);
    this.#parts.get(known.part)?.delete(key);
    this.#changed.add(known.part);
  }

  clear(): void {
    for (const part of this.#parts.keys()) this.#changed.add(part);
    this.#values.clear();
    for (const keys of this.#parts.values()) keys.clear();
  }

  #room(): number {
    const keys = this.#parts.get(this.#last);
    if (keys && keys.size < this.size) return this.#last;
    this.#parts.set(++this.#last, new Set());
    return this.#last;
  }

  /** Within a transaction on the small records; `saved` must follow once it has ended well. */
  async write(now: number): Promise<void> {
    const full: KvRecord[] = [];
    const empty: string[] = [];
    for (const part of this.#changed) {
      const id = this.prefix + part;
      const keys = this.#parts.get(part);
      if (!keys?.size) empty.push(id);
      else {
        const value = [...keys].map((key) => [key, this.get(key)]);
        full.push({ id, value, fetchedAt: now, createdAt: now, updatedAt: now });
      }
    }
    if (full.length) await db.kv.bulkPut(full);
    if (empty.length) await db.kv.bulkDelete(empty);
  }

  saved(): void {
    this.#changed.clear();
  }
}
