/** The value a text holds as JSON; undefined when it is none. */
export function parseJson<Value>(text: string): Value | null | undefined {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}

/**
 * The one JSON text of a value: sorted keys, no missing values. It decides whether a write changes
 * anything, and other devices compare hashes of it.
 */
export function canonicalJson(value: unknown): string {
  return write(value) ?? 'null';
}

export function canonicalJsonNoStamps(record: object): string {
  return canonicalJson({ ...record, createdAt: undefined, updatedAt: undefined });
}

function write(value: unknown): string | undefined {
  if (typeof value !== 'object' || value === null) return JSON.stringify(value);
  if ('toJSON' in value && typeof value.toJSON === 'function') return write(value.toJSON());
  if (Array.isArray(value)) return `[${Array.from(value, canonicalJson).join(',')}]`;
  const fields = Object.entries(value)
    .sort(([a], [b]) => (a < b ? -1 : 1))
    .flatMap(([key, field]) => {
      const text = write(field);
      return text === undefined ? [] : `${JSON.stringify(key)}:${text}`;
    });
  return `{${fields.join(',')}}`;
}
