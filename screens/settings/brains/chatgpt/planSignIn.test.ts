/*
 * Checks how a PlanSignIn attempt ends and that late answers change nothing afterwards. The server
 * API, the browser tab and the phone's loopback listening are mocks, and fake timers drive the
 * polling. Each test builds a plan for one platform, opens it, begins a sign-in and then reads the
 * store. The mocks are shared by the whole file, so they are reset before each test and given
 * their usual answers again.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { PlanSignIn } from './planSignIn';

const authorizeUrl = 'https://chatgpt.example/authorize';
const waiting = { connected: false, attempt: { status: 'pending' } };
const connected = { connected: true, attempt: { status: 'done' } };

const api = {
  status: vi.fn(),
  start: vi.fn(),
  finish: vi.fn(),
  cancel: vi.fn(),
  welcomed: vi.fn(),
  models: vi.fn(),
  disconnect: vi.fn(),
};
/**
 * One object stands for the tab of every attempt, so calls from two attempts add up on the same
 * mocks.
 */
const tab = { closed: false, goTo: vi.fn(), close: vi.fn() };
const stop = vi.fn();
let answerArrives: (address: string) => void;

const common = { api: api as never, isDesktop: false, openPage: async () => {} };
/**
 * Without `openTab` the plan goes through `openPage`, so `blocked` stays false; the port from
 * `listen` is what makes `local` true.
 */
const onPhone = () =>
  new PlanSignIn({
    ...common,
    listen: async (onAddress) => {
      // Kept so that a test can deliver ChatGPT's answer whenever it likes.
      answerArrives = onAddress;
      return { port: 4000, stop };
    },
  });
const inBrowser = () => new PlanSignIn({ ...common, openTab: () => tab });

/**
 * `open` has to come first: a plan that isn't open drops the statuses it reads.
 */
async function begun(plan: PlanSignIn): Promise<PlanSignIn> {
  await plan.open();
  await plan.begin();
  return plan;
}

beforeEach(() => {
  vi.useFakeTimers();
  // Wipes answers as well as calls, so the defaults below must be set after it.
  vi.resetAllMocks();
  api.status.mockResolvedValue(waiting);
  api.start.mockResolvedValue({ authorizeUrl });
  api.cancel.mockResolvedValue({});
});
afterEach(() => {
  vi.useRealTimers();
});

/**
 * Each row holds the test's name, what ends the attempt and the error expected then; without a
 * third entry no error may remain.
 */
const ends: [string, (plan: PlanSignIn) => unknown, string?][] = [
  ['the address that comes back to the phone', () => answerArrives('http://127.0.0.1/?code=1')],
  ['an address that is pasted', (plan) => plan.paste('http://127.0.0.1/?code=1')],
  ['a cancel', (plan) => plan.cancel()],
  ['leaving the page', (plan) => plan.close()],
  ['a status that says so', () => api.status.mockResolvedValue(connected)],
  [
    'a refusal, which is told',
    () => api.status.mockResolvedValue({ attempt: { status: 'error', message: 'No plan.' } }),
    'No plan.',
  ],
  [
    'a refusal without a word',
    () => api.status.mockResolvedValue({ attempt: { status: 'error' } }),
    'ChatGPT sign-in did not finish.',
  ],
];

test.each(ends)(
  '%s ends the sign-in, and nothing goes on waiting for it',
  async (_, end, error) => {
    api.finish.mockResolvedValue(connected);
    const plan = await begun(onPhone());
    expect(plan.store.getState().pending).toMatchObject({ blocked: false, local: true });
    await end(plan);
    // Polls come every 2,000 ms, so 2,500 ms lets exactly one through, which the rows that only
    // change the status depend on.
    await vi.advanceTimersByTimeAsync(2_500);
    expect(plan.store.getState()).toMatchObject({ pending: undefined, starting: false, error });
    expect(stop).toHaveBeenCalledTimes(1);
    const asked = api.status.mock.calls.length;
    // Long enough for five more polls if the loop were still running.
    await vi.advanceTimersByTimeAsync(10_000);
    expect(api.status).toHaveBeenCalledTimes(asked);
  },
);

test('a status from before the sign-in was finished does not undo it', async () => {
  const plan = await begun(inBrowser());
  let answerLate = (_: unknown) => {};
  api.status.mockReturnValue(
    new Promise((resolve) => {
      answerLate = resolve;
    }),
  );
  // This is question 2, after the one from `open`. The paste marks questions up to 2 as outdated,
  // so the late answer isn't kept.
  const looking = plan.look();
  api.finish.mockResolvedValue(connected);
  await plan.paste('http://127.0.0.1/?code=1');
  answerLate(waiting);
  await looking;
  expect(plan.store.getState().status).toMatchObject(connected);
});

test('a sign-in that the listener left or began anew opens no page, and its tab closes', async () => {
  const plan = inBrowser();
  await plan.open();
  let answerLate = (_: unknown) => {};
  api.start.mockReturnValueOnce(
    new Promise((resolve) => {
      answerLate = resolve;
    }),
  );
  const first = plan.begin();
  // Lets the first attempt get as far as `api.start` and use up the one-time answer; otherwise the
  // second attempt would receive it.
  await vi.advanceTimersByTimeAsync(0);
  await plan.begin({ fresh: true });
  answerLate({ authorizeUrl: 'https://chatgpt.example/old' });
  await first;
  expect(tab.goTo.mock.calls).toEqual([[authorizeUrl]]);
  // The close comes from the first attempt, which finds itself aborted once its answer arrives.
  expect(tab.close).toHaveBeenCalledTimes(1);
  expect(plan.store.getState()).toMatchObject({ starting: false, error: undefined });
  expect(plan.store.getState().pending).toBeDefined();
  plan.close();
});

test('an answer that names no web page is not opened, since the tab would run it as the app', async () => {
  api.start.mockResolvedValue({ authorizeUrl: 'javascript:alert(1)' });
  const plan = await begun(inBrowser());
  expect(tab.goTo).not.toHaveBeenCalled();
  expect(tab.close).toHaveBeenCalled();
  expect(plan.store.getState()).toMatchObject({
    pending: undefined,
    starting: false,
    error: 'ChatGPT sign-in could not be opened.',
  });
});
