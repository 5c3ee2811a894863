import { liveQuery } from 'dexie';

/** An observable that runs the query now and after every change of what it read. */
export const observeQuery = liveQuery;

/** Follows a query; a run that fails is logged, and the next change runs it again. */
export function watchQuery<T>(
  query: () => T | Promise<T>,
  onResult: (result: T) => void,
): () => void {
  // A query that rejects would never run again, so failures travel as results.
  const attempt = async (): Promise<{ result: T } | { error: unknown }> => {
    try {
      return { result: await query() };
    } catch (error) {
      return { error };
    }
  };
  const subscription = liveQuery(attempt).subscribe((outcome) => {
    if ('result' in outcome) onResult(outcome.result);
    else console.error('[tembrel] live query failed', outcome.error);
  });
  return () => subscription.unsubscribe();
}
