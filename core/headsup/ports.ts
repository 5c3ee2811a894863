/** What the hosts already found out about an event or a mail. */
export interface KnownItem {
  about?: string;
  /** The people in it. */
  who?: string[];
  prepare?: string[];
}

/** What later rooms do for this one; start-up fills it. */
export const headsupPorts = {
  latestDossiers: async (_keys: readonly string[]): Promise<ReadonlyMap<string, KnownItem>> =>
    new Map(),
};
