/*
 * Plays a ChatGPT sign-in from start to end, and the model that it opens up. A start remembers a
 * state and an address to go back to, the played page links there with an answer, and `finish`
 * checks that answer and writes the result into the plan's status. The answer comes in through the
 * callback route or as an address handed to the finish route. The chat then answers or refuses by
 * that same status.
 */
import { randomBytes } from 'node:crypto';
import type { ChatgptStart, ChatgptStatus } from '@/core/server';
import { type Answer, type Call, type Reply, type Routes, refusal } from './peer';

/** The listener's ChatGPT plan, as the server or the computer's helper keeps it; a test changes it in place. */
export interface BenchPlan {
  /**
   * A start, a finished sign-in and a disconnect put a new object here, so read it from the plan
   * each time and don't hold on to it.
   */
  status: ChatgptStatus;
  /** Whether ChatGPT's answer finds its way back without the listener. */
  listening: boolean;
  /** Whether ChatGPT confirms that it forgets a sign-in. */
  revokes: boolean;
  /** What the model writes. */
  says: string;
}

export const benchPlan = (): BenchPlan => ({
  status: { enabled: true, connected: false, status: 'signed_out' },
  listening: true,
  revokes: true,
  says: 'That one still gives me goose bumps.',
});

const account = { name: 'Ada', email: 'ada@chatgpt.example' };

/**
 * The sign-in and the model behind it. ChatGPT's own page is played too: it offers what the
 * listener can do there, and goes back to the address that waits for its answer.
 */
export function planRoutes(plan: BenchPlan, only: (routes: Routes) => Routes): Routes {
  // There is one sign-in at a time: a second start replaces the state, and the page of the first
  // can no longer finish.
  let waiting: { state: string; back: string } | undefined;

  // Gives a refusal when the sign-in failed and undefined when it went through; both callers tell
  // the two apart by that.
  const finish = (query: URLSearchParams): Reply | undefined => {
    // A wrong state leaves `waiting` as it is, so the right address still works afterwards.
    if (!waiting || query.get('state') !== waiting.state)
      return refusal(400, 'wrong_address', 'That address is not from this sign-in.');
    // From here on the answer is used up, and the same address is refused the second time.
    waiting = undefined;
    if (query.get('error')) {
      const message = 'ChatGPT was not allowed to sign you in.';
      plan.status.attempt = { status: 'error', message };
      return refusal(400, 'denied', message);
    }
    const allowed = query.get('plan') !== 'no';
    // Built anew and not spread from the old status, so an earlier `limitedUntil` is gone after a
    // sign-in.
    plan.status = {
      enabled: true,
      connected: allowed,
      status: allowed ? 'connected' : 'not_enabled',
      account,
      welcome: allowed,
      attempt: { status: 'done' },
    };
    return undefined;
  };

  const start = ({ json, headers }: Call): Reply => {
    const { loopbackPort } = json as ChatgptStart;
    const own = plan.listening ? `http://${headers.host}` : 'http://127.0.0.1:1455';
    const back = loopbackPort ? `http://127.0.0.1:${loopbackPort}` : own;
    waiting = { state: randomBytes(9).toString('hex'), back: `${back}/auth/callback` };
    plan.status = { ...plan.status, attempt: { status: 'pending' } };
    const authorizeUrl = `http://${headers.host}/chatgpt/authorize?state=${waiting.state}`;
    return { json: { authorizeUrl, listening: plan.listening } };
  };

  const chat: Answer = ({ json }) => {
    const { brain } = json as { brain?: { kind?: string } };
    if (brain?.kind !== 'chatgpt') return refusal(404, 'not_found', 'No such brain');
    // Being signed out is checked before the limit, so a plan with both answers 409 and not 429.
    const { connected, limitedUntil } = plan.status;
    if (!connected) return refusal(409, 'chatgpt_signed_out', 'Connect your ChatGPT plan first.');
    if (limitedUntil)
      return refusal(429, 'chatgpt_limit', 'Your ChatGPT plan has reached its usage limit.');
    return { json: { text: plan.says, model: 'gpt-bench' } };
  };

  return {
    'GET /chatgpt/authorize': ({ query }) => {
      const answers = { Allow: 'code=1', 'Sign in only': 'code=1&plan=no', Refuse: 'error=denied' };
      const links = Object.entries(answers).map(
        ([label, answer]) =>
          `<p><a href="${waiting?.back}?${answer}&state=${query.get('state')}">${label}</a>`,
      );
      const body = `<!doctype html><title>ChatGPT</title><h1>Sign in to ChatGPT</h1>${links.join('')}`;
      return { headers: { 'Content-Type': 'text/html' }, body };
    },
    'GET /auth/callback': ({ query }) => ({
      headers: { 'Content-Type': 'text/plain' },
      body: finish(query) ? 'That did not work.' : 'You can close this tab.',
    }),
    ...only({
      'GET /api/chatgpt/status': () => ({ json: plan.status }),
      'POST /api/chatgpt/start': start,
      'POST /api/chatgpt/finish': ({ json }) => {
        const { url } = json as { url: string };
        // Text that is no address becomes an empty query. It has no state, so `finish` refuses it
        // like a wrong address.
        const query = URL.canParse(url) ? new URL(url).searchParams : new URLSearchParams();
        return finish(query) ?? { json: plan.status };
      },
      'POST /api/chatgpt/cancel': () => {
        // An answer that comes after this finds nothing waiting and is refused.
        waiting = undefined;
        delete plan.status.attempt;
        return { json: {} };
      },
      'POST /api/chatgpt/welcome': () => {
        plan.status.welcome = false;
        return { json: {} };
      },
      'GET /api/chatgpt/models': () => ({
        json: {
          models: [
            { slug: 'gpt-bench', displayName: 'Bench' },
            { slug: 'gpt-bench-mini', displayName: 'Bench mini' },
          ],
        },
      }),
      'POST /api/chatgpt/disconnect': () => {
        plan.status = { enabled: true, connected: false, status: 'signed_out', account };
        return { json: { revoked: plan.revokes } };
      },
      'POST /api/ai/chat': chat,
    }),
  };
}
