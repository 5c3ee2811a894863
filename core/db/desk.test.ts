import { afterEach, expect, it, vi } from 'vitest';
import { db } from './database';
import { Desk, type DeskQuestion } from './desk';

afterEach(() => vi.unstubAllGlobals());

/** Workers that answer when the test says so. */
function office() {
  const workers: { asked: DeskQuestion[]; onmessage?(event: object): void; onerror?(): void }[] =
    [];
  class BenchWorker {
    asked: DeskQuestion[] = [];
    constructor() {
      workers.push(this);
    }
    postMessage(question: DeskQuestion) {
      this.asked.push(question);
    }
    terminate() {}
  }
  vi.stubGlobal('Worker', BenchWorker);
  const double = async (_: IDBDatabase, value: number) => value * 2;
  const desk = new Desk({ double }, () => new BenchWorker() as unknown as Worker, 2);
  return { workers, desk };
}

it('gives work to the workers that have least, and does itself what one leaves undone', async () => {
  // The page hands `db.backendDB()` to work it does itself, so the database must be open.
  await db.open();
  const { workers, desk } = office();
  const answers = [1, 2, 3].map((value) => desk.ask('double', value));
  // The third question finds both workers with one waiting and no room for another, so one gets 1
  // and 3.
  expect(workers.map(({ asked }) => asked.length).sort()).toEqual([1, 2]);
  const [busy, other] = workers.sort((a, b) => b.asked.length - a.asked.length);
  // An error given as an answer is passed on. Only when a worker breaks does the page do its
  // questions: 1 and 3 become 2 and 6.
  other?.onmessage?.({ data: { id: other.asked[0]?.id, error: 'The disk is broken' } });
  busy?.onerror?.();
  const ended = (await Promise.allSettled(answers)).map((end) =>
    end.status === 'fulfilled' ? end.value : end.reason.message,
  );
  expect(ended).toEqual([2, 'The disk is broken', 6]);
});
