/** What an error says; listeners read it as it is. */
export function errorMessage(error: unknown): string {
  if (isStorageFull(error)) return storageFullText;
  return error instanceof Error ? error.message : String(error);
}

const storageFullText =
  'This device is out of storage, so this was not saved. Make some room, then try again.';

/** The database wraps the browser's own error. */
export function isStorageFull(error: unknown): boolean {
  const { name, inner } = (error ?? {}) as { name?: string; inner?: unknown };
  return name === 'QuotaExceededError' || (inner !== undefined && isStorageFull(inner));
}
