import { db } from './database';

/** Work on the database itself, by its names. */
export type DeskWork = Record<
  string,
  (database: IDBDatabase, ...asked: never[]) => Promise<unknown>
>;

export interface DeskQuestion {
  id: number;
  /** Of the database. */
  name: string;
  work: string;
  asked: unknown[];
}
export type DeskAnswer = { id: number } & ({ result: unknown } | { error: string });

type Asked<Work> = Work extends (database: IDBDatabase, ...asked: infer Rest) => unknown
  ? Rest
  : never;
type Result<Work extends DeskWork[string]> = Awaited<ReturnType<Work>>;

const restMs = 5000;

interface Clerk {
  worker: Worker;
  waiting: Map<number, (answer?: DeskAnswer) => void>;
  resting?: ReturnType<typeof setTimeout>;
}

/**
 * Has work done beside the page. What reading thousands of records leaves behind would make the
 * browser halt the page again and again to tidy it up; here it goes with the worker.
 */
export class Desk<Works extends DeskWork> {
  private readonly clerks: Clerk[] = [];
  private lastId = 0;

  /** `start` makes a worker; the build finds its code by the very form it is written in there. */
  constructor(
    private readonly works: Works,
    private readonly start: () => Worker,
    /** More than one for work that keeps a worker busy. */
    private readonly maxClerks = 1,
  ) {}

  async ask<Name extends keyof Works & string>(
    work: Name,
    ...asked: Asked<Works[Name]>
  ): Promise<Result<Works[Name]>> {
    const answer = await this.askClerk(work, asked);
    if (!answer) return this.works[work]?.(db.backendDB(), ...asked) as Result<Works[Name]>;
    if ('error' in answer) throw new Error(answer.error);
    return answer.result as Result<Works[Name]>;
  }

  /** Nothing where a page has no workers, or this one's code can't be had, as offline. */
  private askClerk(work: string, asked: unknown[]): Promise<DeskAnswer | undefined> {
    if (typeof Worker === 'undefined') return Promise.resolve(undefined);
    const { worker, waiting, resting } = this.freeClerk();
    clearTimeout(resting);
    const question: DeskQuestion = { id: ++this.lastId, name: db.name, work, asked };
    worker.postMessage(question);
    return new Promise((resolve) => waiting.set(question.id, resolve));
  }

  private freeClerk(): Clerk {
    const [first] = this.clerks.sort((a, b) => a.waiting.size - b.waiting.size);
    return first && (!first.waiting.size || this.clerks.length === this.maxClerks)
      ? first
      : this.newClerk();
  }

  private newClerk(): Clerk {
    const clerk: Clerk = { worker: this.start(), waiting: new Map() };
    const { worker, waiting } = clerk;
    const end = () => {
      clearTimeout(clerk.resting);
      worker.terminate();
      this.clerks.splice(this.clerks.indexOf(clerk), 1);
      for (const resolve of waiting.values()) resolve(undefined);
    };
    worker.onmessage = ({ data }: MessageEvent<DeskAnswer>) => {
      const resolve = waiting.get(data.id);
      waiting.delete(data.id);
      if (!waiting.size) clerk.resting = setTimeout(end, restMs);
      resolve?.(data);
    };
    worker.onerror = end;
    this.clerks.push(clerk);
    return clerk;
  }
}
