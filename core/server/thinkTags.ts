/** Progress of a reply while it streams; `reset` means that the text so far was reasoning. */
export type ReplyActivity =
  | { kind: 'reasoning'; text: string }
  | { kind: 'text'; text: string; reset?: boolean }
  | { kind: 'tool'; name: string };

const opening = '<think>';
const closing = '</think>';

/** How many letters at the end of the text could be the start of the tag. */
function startOfTag(text: string, tag: string): number {
  let count = Math.min(text.length, tag.length - 1);
  while (!text.endsWith(tag.slice(0, count))) count--;
  return count;
}

/**
 * Tells a model's answer from the reasoning it wraps in think tags, while the text arrives in
 * pieces that may end inside a tag. Some models leave the opening tag out: what came before the
 * first closing tag then was reasoning all along.
 */
export class ThinkSplitter {
  #buffer = '';
  #thinking = false;
  #sawTag = false;
  #answer = '';

  constructor(private readonly send: (event: ReplyActivity) => void) {}

  push(piece: string): void {
    this.#buffer += piece;
    while (this.#step());
  }

  end(): void {
    this.#emit(this.#buffer.length);
  }

  /** Handles one tag; false when the rest has to wait for more text. */
  #step(): boolean {
    const close = this.#buffer.indexOf(closing);
    if (this.#thinking) {
      if (close < 0) return this.#hold(startOfTag(this.#buffer, closing));
      this.#emit(close);
      this.#passTag(closing, false);
      return true;
    }
    const open = this.#buffer.indexOf(opening);
    if (close >= 0 && !this.#sawTag && (open < 0 || close < open)) {
      const reasoning = this.#answer + this.#buffer.slice(0, close);
      this.#buffer = this.#buffer.slice(close);
      this.#answer = '';
      this.send({ kind: 'text', text: '', reset: true });
      if (reasoning) this.send({ kind: 'reasoning', text: reasoning });
      this.#passTag(closing, false);
      return true;
    }
    if (open >= 0) {
      this.#emit(open);
      this.#passTag(opening, true);
      return true;
    }
    const unseen = this.#sawTag ? 0 : startOfTag(this.#buffer, closing);
    return this.#hold(Math.max(unseen, startOfTag(this.#buffer, opening)));
  }

  #hold(letters: number): false {
    this.#emit(this.#buffer.length - letters);
    return false;
  }

  #passTag(tag: string, thinking: boolean): void {
    this.#buffer = this.#buffer.slice(tag.length);
    this.#thinking = thinking;
    this.#sawTag = true;
  }

  #emit(letters: number): void {
    const text = this.#buffer.slice(0, letters);
    this.#buffer = this.#buffer.slice(letters);
    if (!text) return;
    if (!this.#thinking) this.#answer += text;
    this.send({ kind: this.#thinking ? 'reasoning' : 'text', text });
  }
}
