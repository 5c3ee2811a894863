/** "desktop" of "desktop:<root>/<path>". */
export const refPlatform = (ref: string): string => ref.slice(0, Math.max(0, ref.indexOf(':')));

/** The root's id; empty where a ref has none. */
export function refRoot(ref: string): string {
  const slash = ref.indexOf('/');
  return slash < 0 ? '' : ref.slice(ref.indexOf(':') + 1, slash);
}

/** Whether a ref is one of the places, or lies in one. */
export const isUnder = (ref: string, places: readonly string[]): boolean =>
  places.some((place) => (place.endsWith('/') ? ref.startsWith(place) : ref === place));
