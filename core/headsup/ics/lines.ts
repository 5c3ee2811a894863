export interface IcsProperty {
  name: string;
  params: Record<string, string>;
  value: string;
}

/** Long lines are folded: a line that begins with a blank goes on with the one before. */
export const unfoldIcs = (text: string): string[] =>
  text
    .replaceAll('\r', '')
    .replace(/\n[ \t]/g, '')
    .split('\n');

export function parseIcsLine(line: string): IcsProperty | undefined {
  let colon = 0;
  for (let quoted = false; quoted || line[colon] !== ':'; colon++) {
    if (colon === line.length) return undefined;
    if (line[colon] === '"') quoted = !quoted;
  }
  const [name = '', ...params] = line.slice(0, colon).match(/(?:[^;"]|"[^"]*"?)+/g) ?? [];
  return {
    name: name.toUpperCase(),
    params: Object.fromEntries(
      params.flatMap((param) => {
        const equals = param.indexOf('=');
        const value = param.slice(equals + 1).replace(/^"(.*)"$/, '$1');
        return equals > 0 ? [[param.slice(0, equals).toUpperCase(), value]] : [];
      }),
    ),
    value: line.slice(colon + 1),
  };
}

const unescapeText = (value: string, lineBreak: string): string =>
  value.replace(/\\([n,;\\])/gi, (_, sign: string) => (/n/i.test(sign) ? lineBreak : sign)).trim();

/** A title or a place: one line. */
export const icsText = (value: string): string => unescapeText(value, ' ');

export const icsTextLines = (value: string): string => unescapeText(value, '\n');

/** An event's own properties: what stands in a block of its own, as alarms do, belongs to that. */
export function* eventProperties(block: string): Generator<IcsProperty> {
  let depth = 0;
  for (const line of unfoldIcs(block)) {
    if (/^BEGIN:/i.test(line)) depth++;
    else if (/^END:/i.test(line)) depth = Math.max(0, depth - 1);
    else if (depth === 0) {
      const property = parseIcsLine(line);
      if (property) yield property;
    }
  }
}
