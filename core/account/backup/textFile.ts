/** So much text is held by the page before the browser takes it over. */
const pieceLength = 1024 * 1024;

/** A long text that grows outside the page's memory. */
export class TextFile {
  readonly #done: Blob[] = [];
  #open: (string | Blob)[] = [];
  #openLength = 0;

  get empty(): boolean {
    return !this.#done.length && !this.#open.length;
  }

  add(...pieces: (string | Blob)[]): void {
    for (const piece of pieces) {
      this.#open.push(piece);
      if (typeof piece === 'string') this.#openLength += piece.length;
    }
    if (this.#openLength >= pieceLength) this.#close();
  }

  parts(): Blob[] {
    this.#close();
    return this.#done;
  }

  #close(): void {
    if (this.#open.length) this.#done.push(new Blob(this.#open));
    this.#open = [];
    this.#openLength = 0;
  }
}
