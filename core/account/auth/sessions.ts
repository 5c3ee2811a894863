import { deleteKv, getKv, putKv, watchQuery } from '@/core/db';
import { createEmitter } from '@/core/flow';
import { type AccountSession, ApiError, type ServerClient } from '@/core/server';
import { canonicalJson } from '@/core/text';

const sessionKey = 'api:session';
/** A sign-out that its server has not heard of. */
export const logoutDueKey = 'auth:logout-due';
const logoutLimitMs = 5_000;
/** So long the start waits for a server that took the question and says nothing. */
const askLimitMs = 10_000;

/** Who is signed in: kept on this device, given to the server's client, the same in every tab. */
export class AccountSessions {
  readonly #client: ServerClient;
  readonly #events = createEmitter<{ change: AccountSession | undefined }>();
  #stopWaiting = () => {};
  /** Grows with every change: what was asked before one says nothing about the time after it. */
  #turn = 0;
  #storing = 0;

  readonly on = this.#events.on;

  constructor(client: ServerClient) {
    this.#client = client;
  }

  /** Whether a session is stored here; the server is not asked. */
  async hasSession(): Promise<boolean> {
    return (await readSession()) !== undefined;
  }

  async set(session: AccountSession | undefined): Promise<void> {
    this.#turn++;
    this.#storing++;
    this.#stopWaiting();
    this.#client.configure({ session });
    try {
      if (session) await putKv(sessionKey, session);
      else await deleteKv(sessionKey);
    } catch (error) {
      // A full disk keeps nobody out: the session lasts as long as the page.
      if (!session) throw error;
      console.warn('[tembrel] the session could not be stored', error);
    } finally {
      this.#storing--;
    }
    this.#events.emit('change', session);
  }

  /** A new sign-in; what the last one still owed its server is settled by it. */
  async adopt(session: AccountSession): Promise<AccountSession> {
    if (!session?.user?.id)
      throw new ApiError(0, 'offline', 'The server did not say who signed in');
    await deleteKv(logoutDueKey);
    await this.set(session);
    return session;
  }

  /** The stored session, checked with the server where that is reachable. */
  async restore(): Promise<AccountSession | undefined> {
    const turn = this.#turn;
    const stored = await readSession();
    if (turn !== this.#turn) return this.#client.session;
    if (stored) this.#client.configure({ session: stored });
    const owed = !stored && (await this.#owesLogout());
    if (!this.#client.available) {
      if (stored || owed) this.#restoreLater();
      return stored;
    }
    // The page's cookie would sign in again who has signed out.
    if (owed && !(await this.payLogout())) return undefined;
    try {
      return await this.#ask();
    } catch (error) {
      if (!(error instanceof ApiError && error.status === 401)) return this.#client.session;
      if (stored && this.#client.session === stored) await this.set(undefined);
      return undefined;
    }
  }

  /** The user as the server knows them now. */
  async me(): Promise<AccountSession | undefined> {
    if (!this.#client.available) return this.#client.session;
    try {
      return await this.#ask();
    } catch (error) {
      if (error instanceof ApiError && error.status === 401) return undefined;
      throw error;
    }
  }

  /** The server refused the session. One that another tab has got since stays. */
  async drop(): Promise<void> {
    const refused = this.#client.session;
    const stored = await readSession();
    await this.set(stored?.token === refused?.token ? undefined : stored);
  }

  /** Tells the server of a sign-out; false when it has not heard. */
  async payLogout(): Promise<boolean> {
    try {
      await this.#client.request('POST', '/api/auth/logout', undefined, {
        timeoutMs: logoutLimitMs,
      });
    } catch (error) {
      // Who is not signed in any more owes nothing.
      if (!(error instanceof ApiError && error.status === 401)) return false;
    }
    await deleteKv(logoutDueKey);
    return true;
  }

  /** Before the page leaves to sign in anew: an old debt would sign out the new cookie. */
  async settleLogout(): Promise<void> {
    if ((await this.#owesLogout()) && !(await this.payLogout())) await deleteKv(logoutDueKey);
  }

  async oweLogout(): Promise<void> {
    await putKv(logoutDueKey, this.#client.baseUrl);
  }

  async #owesLogout(): Promise<boolean> {
    return (await getKv(logoutDueKey))?.value === this.#client.baseUrl;
  }

  /** Keeps this tab with the others: one account for all of them, or none. */
  followTabs(): () => void {
    return watchQuery(
      () => getKv(sessionKey),
      () => void this.#readAgain(),
    );
  }

  async #readAgain(): Promise<void> {
    if (this.#storing) return;
    const turn = this.#turn;
    const stored = await readSession();
    const { session } = this.#client;
    if (turn !== this.#turn || canonicalJson(stored) === canonicalJson(session)) return;
    this.#turn++;
    this.#client.configure({ session: stored });
    this.#events.emit('change', stored);
  }

  async #ask(): Promise<AccountSession | undefined> {
    const turn = this.#turn;
    const answer = await this.#client.request<AccountSession>('GET', '/api/me', undefined, {
      timeoutMs: askLimitMs,
    });
    if (turn !== this.#turn || !answer?.user?.id) return this.#client.session;
    const { user, kind } = answer;
    const token = this.#client.session?.token;
    const session = { user, kind, ...(token && { token }) };
    await this.set(session);
    return session;
  }

  #restoreLater(): void {
    this.#stopWaiting();
    const stop = this.#client.on('probe', (config) => {
      if (!config) return;
      this.#stopWaiting();
      void this.restore();
    });
    this.#stopWaiting = () => {
      stop();
      this.#stopWaiting = () => {};
    };
  }
}

/** A damaged record is none: the screens read the user. */
async function readSession(): Promise<AccountSession | undefined> {
  const session = (await getKv<AccountSession>(sessionKey))?.value;
  return session?.user?.id ? session : undefined;
}
