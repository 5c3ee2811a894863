import type { BreakRecord } from '@/core/db';

export type Values = Record<string, string | number | undefined>;

/** Fills in one pass: a value may itself hold curly brackets, such as the mark for the time. */
export const fillTemplate = (template: string, values: Values) =>
  template.replace(/\{(\w+)\}/g, (_, name: string) => {
    const value = values[name];
    if (value !== undefined) return String(value);
    const lowered = String(values[name.charAt(0).toLowerCase() + name.slice(1)] ?? '');
    return lowered.charAt(0).toUpperCase() + lowered.slice(1);
  });

const openingOf = (template: string) => (template.split('{')[0] ?? '').trim().toLowerCase();
const remembered = 8;

/** Picks among templates so that no two lines near each other open alike. */
export class PhrasePicker {
  private used: string;

  constructor(
    private readonly rand: () => number,
    recentBreaks: readonly BreakRecord[] = [],
  ) {
    this.used = recentBreaks
      .slice(0, remembered)
      .flatMap(({ lines }) => lines.map(({ text }) => text))
      .join(' ')
      .toLowerCase();
  }

  readonly heard = (text: string) => this.used.includes(text.toLowerCase());

  readonly chance = (probability: number) => this.rand() < probability;

  readonly pick = (templates: readonly string[], values: Values = {}): string => {
    const fresh = templates.filter((template) => {
      const opening = openingOf(template);
      return opening.length < 6 || !this.heard(opening);
    });
    const from = fresh.length ? fresh : templates;
    const line = fillTemplate(from[Math.floor(this.rand() * from.length)] ?? '', values);
    this.used += ` ${line.toLowerCase()}`;
    return line;
  };
}
