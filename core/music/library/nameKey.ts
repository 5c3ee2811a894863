import { normalizeText } from '@/core/text';

const maxNames = 50_000;

/** Works something out once for each name: many songs have the same artist or album. */
export function oncePerName(work: (name: string) => string): (name?: string) => string {
  const known = new Map<string, string>();
  return (name = '') => {
    let result = known.get(name);
    if (result === undefined) {
      if (known.size >= maxNames) known.clear();
      result = work(name);
      known.set(name, result);
    }
    return result;
  };
}

/** The matching key of a name. */
export const nameKey = oncePerName(normalizeText);
