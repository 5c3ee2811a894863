/** How much this app may store and does; nothing where the browser doesn't say. */
export async function storageEstimate(): Promise<StorageEstimate | undefined> {
  return globalThis.navigator?.storage?.estimate?.().catch(() => undefined);
}
