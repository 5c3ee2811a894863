import { type Call, type Reply, type Routes, refusal } from './peer';
import type { Users } from './users';

export interface StoredItem {
  kind: string;
  id: string;
  updatedAt: number;
  deleted?: boolean;
  data?: unknown;
}

interface SentItem extends StoredItem {
  /** Of a playlist's songs: the version that the change was made on. */
  base?: number;
}

const maxSent = 500;

/** What the server keeps of one account. A test looks into it, and may change it in place. */
export class AccountRecords {
  rev = 0;
  doc: unknown;
  /** By kind and id, in the order in which they were written. */
  readonly items = new Map<string, StoredItem & { at: number }>();
  cursor = 0;
  /** How many songs and lists the account may hold. */
  max = Number.POSITIVE_INFINITY;
  /** The next device that asks for news has to start over. */
  reset = false;

  itemsSince(since: number, limit: number): Reply {
    const { reset } = this;
    this.reset = false;
    const from = reset ? 0 : since;
    const news = [...this.items.values()].filter(({ at }) => at > from);
    const page = news.slice(0, limit);
    const more = news.length > page.length;
    const cursor = more ? page.at(-1)?.at : this.cursor;
    return { json: { items: page.map(asSent), cursor, more, ...(reset && { reset }) } };
  }

  take(sent: readonly SentItem[]): Reply {
    const before = this.cursor;
    const stale: StoredItem[] = [];
    const refused: Pick<StoredItem, 'kind' | 'id'>[] = [];
    let held = [...this.items.values()].filter(({ deleted }) => !deleted).length;
    for (const { base = 0, ...item } of sent) {
      const { kind, id } = item;
      const key = `${kind} ${id}`;
      const stored = this.items.get(key);
      const isLate =
        kind === 'members'
          ? base !== (stored?.updatedAt ?? 0)
          : item.updatedAt < (stored?.updatedAt ?? 0);
      const isNew = !item.deleted && (!stored || stored.deleted);
      if (stored && isLate) {
        stale.push(asSent(stored));
      } else if (isNew && held >= this.max) {
        refused.push({ kind, id });
      } else {
        if (isNew) held++;
        else if (item.deleted && stored && !stored.deleted) held--;
        this.items.delete(key);
        this.items.set(key, { ...item, at: ++this.cursor });
      }
    }
    const max = Number.isFinite(this.max) ? this.max : undefined;
    return { json: { stale, refused, max, before, cursor: this.cursor } };
  }
}

const asSent = ({ at, ...item }: StoredItem & { at: number }): StoredItem => item;

/** By the id of a user. */
export class SyncedAccounts {
  readonly #accounts = new Map<string, AccountRecords>();

  of(userId: string): AccountRecords {
    const known = this.#accounts.get(userId) ?? new AccountRecords();
    this.#accounts.set(userId, known);
    return known;
  }
}

/** `written` hears of each change, with the call that brought it. */
export function syncRoutes(
  users: Users,
  synced: SyncedAccounts,
  written: (userId: string, call: Call) => void = () => {},
): Routes {
  return users.only({
    'GET /api/sync': (_, { id }) => {
      const { rev, doc } = synced.of(id);
      return { json: { rev, doc } };
    },
    'PUT /api/sync': (call, { id }) => {
      const account = synced.of(id);
      const { rev, doc } = call.json as { rev: number; doc: unknown };
      if (rev !== account.rev) return refusal(409, 'conflict', 'Another device was faster');
      account.rev++;
      account.doc = doc;
      written(id, call);
      return { json: { rev: account.rev } };
    },
    'GET /api/sync/items': ({ query }, { id }) =>
      synced.of(id).itemsSince(Number(query.get('since')), Number(query.get('limit'))),
    'POST /api/sync/items': (call, { id }) => {
      const { items } = call.json as { items: SentItem[] };
      if (items.length > maxSent) return refusal(400, 'too_many', 'At most 500 at a time');
      const reply = synced.of(id).take(items);
      written(id, call);
      return reply;
    },
  });
}
