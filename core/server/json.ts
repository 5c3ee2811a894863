/** The value a text holds as JSON; undefined when it is none. */
export function parseJson<Value>(text: string): Value | null | undefined {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}
