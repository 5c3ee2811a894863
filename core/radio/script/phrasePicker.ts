import type { BreakRecord } from '@/core/db';
import { capitalized, hourMs } from '@/core/text';

export type Values = Record<string, string | number | undefined>;

/** Fills in one pass: a value may itself hold curly brackets, such as the mark for the time. */
const fillTemplate = (template: string, values: Values) =>
  template.replace(/\{(\w+)\}/g, (_, name: string) => {
    const value = values[name];
    if (value !== undefined) return String(value);
    return capitalized(String(values[name.charAt(0).toLowerCase() + name.slice(1)] ?? ''));
  });

const shortest = 5;
/** What was on in so many breaks, or so long ago, still rings in the ear. */
const lately = { breaks: 8, ms: 2 * hourMs };

/** A template's own words, around what is filled in. */
const partsOf = (template: string) =>
  template
    .toLowerCase()
    .split(/\{\w+\}|\n/)
    .map((part) => part.trim());
const longestOf = (parts: readonly string[]) =>
  parts.reduce((longest, part) => (part.length > longest.length ? part : longest), '');

/** What one recognises a template by: how it opens, or else its longest words of its own. */
function ownWords(template: string): string {
  const [opening = '', ...others] = partsOf(template);
  return opening.length >= shortest ? opening : longestOf([opening, ...others]);
}

const words = (text: string): string[] => text.toLowerCase().match(/\p{L}{4,}/gu) ?? [];

/** "Here's Here Comes the Sun", "in the news from Harbor News": the tongue trips over it. */
function stutters(template: string, values: Values): boolean {
  const own = words(template.replace(/\{\w+\}/g, ' '));
  return words(Object.values(values).join(' ')).some((word) => own.includes(word));
}

/** Picks among templates so that no two lines near each other sound alike. */
export class PhrasePicker {
  /** What was said last stands last. */
  private used: string;
  /** Where in it the last breaks begin. */
  private readonly latelyFrom: number;

  constructor(
    private readonly rand: () => number,
    recentBreaks: readonly BreakRecord[] = [],
    now = recentBreaks[0]?.at ?? 0,
  ) {
    const said = (breaks: readonly BreakRecord[]) =>
      [...breaks]
        .reverse()
        .flatMap(({ lines }) => lines.map(({ text }) => `${text} `))
        .join('')
        .toLowerCase();
    const old = recentBreaks.findIndex(({ at }, i) => i >= lately.breaks && now - at > lately.ms);
    const count = old < 0 ? recentBreaks.length : old;
    const before = said(recentBreaks.slice(count));
    this.latelyFrom = before.length;
    this.used = before + said(recentBreaks.slice(0, count));
  }

  readonly heard = (text: string) => this.used.includes(text.toLowerCase(), this.latelyFrom);

  readonly unheard = (templates: readonly string[]): string[] =>
    templates.filter((template) => {
      const words = ownWords(template);
      return words.length < shortest || !this.heard(words);
    });

  /** Those that say something new, and say it well with these values. */
  readonly fresh = (templates: readonly string[], values: Values): string[] =>
    this.unheard(templates).filter((template) => !stutters(template, values));

  private longestAgo(templates: readonly string[]): string[] {
    const saidAt = (template: string) => this.used.lastIndexOf(ownWords(template));
    const never = templates.filter((template) => saidAt(template) < 0);
    if (never.length) return never;
    const inOrder = [...templates].sort((a, b) => saidAt(a) - saidAt(b));
    return inOrder.slice(0, Math.ceil(templates.length / 2));
  }

  /** A sentence that need not be said again; empty when it was heard lately. */
  readonly once = (text: string): string => {
    if (!text || this.heard(text)) return '';
    this.used += ` ${text.toLowerCase()}`;
    return text;
  };

  /**
   * Wit is only wit once: a line that was not on in all the breaks that are known, or nothing when
   * there is none left.
   */
  readonly rare = (templates: readonly string[], values: Values = {}): string => {
    const unused = templates.filter(
      (template) =>
        !this.used.includes(longestOf(partsOf(template))) && !stutters(template, values),
    );
    return unused.length ? this.pick(unused, values) : '';
  };

  readonly chance = (probability: number) => this.rand() < probability;

  readonly pick = (templates: readonly string[], values: Values = {}): string => {
    const fresh = this.fresh(templates, values);
    const smooth = templates.filter((template) => !stutters(template, values));
    const from = this.longestAgo([fresh, smooth, templates].find((list) => list.length) ?? []);
    const template = from[Math.floor(this.rand() * from.length)] ?? '';
    // What is filled in may end a sentence itself.
    const line = fillTemplate(template, values)
      .replace(/([?!])\.+/g, '$1')
      .replace(/(?<=\p{L})!!(?!!)/gu, '!')
      .replace(/\.{2,}/g, ({ length }) => (length === 2 ? '.' : '...'));
    this.used += ` ${line.toLowerCase()}`;
    return line;
  };
}
