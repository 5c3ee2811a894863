/** What the convergence check tells its devices, and what they say. */
export type Order = { at: number } & (
  | { do: 'open'; seed: number; session: object; stored?: StoredTables; key?: DeviceKey }
  | { do: 'edit'; edit: Edit }
  | { do: 'run' }
  | { do: 'key'; key?: DeviceKey }
  | { do: 'view'; deviceId: string | undefined }
  | { do: 'store' }
  | { do: 'trace'; text: string }
);

/** Orders and the device's own requests go by their numbers. Time passes while it waits. */
export type Told = { nth: number; order: Order } | { nth: number; reply: Reply; at: number };
export type Said =
  | { nth: number; answer: unknown }
  | { nth: number; failed: string }
  | { nth: number; request: Request };

export interface Request {
  method: string;
  path: string;
  search: string;
  headers: Record<string, string>;
  body: string;
}

/** Nothing when the line went dead. */
export type Reply = { status: number; body: string } | undefined;

export interface DeviceKey {
  deviceId: string;
}

export type StoredTables = Record<string, unknown[]>;

export interface Edit {
  what: string;
  how: 'add' | 'edit' | 'delete';
  /** Between 0 and 1: which record. */
  chance: number;
  /** Written into the record, to find the edit again. */
  token: string;
}

/** What was known of the record, and what it says now: nothing once it is deleted. */
export interface Edited {
  record: string;
  before?: string | undefined;
  after?: string;
  /** A song that came into the playlist, or left it. */
  added?: string;
  removed?: string;
  /** By the device's clock: when it was deleted, or of which time the playlist is now. */
  at?: number;
  /** Of which time the song was that came into the playlist. */
  songAt?: number;
}

/** By the number of the request in a run. */
export interface Faults {
  cutAt?: number;
  stopAt?: number;
  /** Before the server gets the request; otherwise only the answer is lost. */
  before?: boolean;
}

export interface DeviceView {
  records: Record<string, unknown>;
  members: Record<string, string[]>;
  /** The last edit that each record shows. */
  tokens: Record<string, string | undefined>;
}
