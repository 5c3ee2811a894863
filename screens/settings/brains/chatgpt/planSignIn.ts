import { createStore, sleep } from '@/core/flow';
import { isHttpUrl } from '@/core/platform';
import type { ChatgptModel, ChatgptStart, ChatgptStatus, chatgptSignIn } from '@/core/server';
import { errorMessage } from '@/core/text';

const pollMs = 2_000;

/** A sign-in that waits for the listener to finish it at ChatGPT. */
export interface ChatGPTPending {
  start: { authorizeUrl: string; listening?: boolean };
  /** The browser opened no tab. */
  blocked: boolean;
  /** ChatGPT's answer comes back here without the listener's help. */
  local: boolean;
}

export interface PlanState {
  status?: ChatgptStatus;
  /** Until the first status is there. */
  loading: boolean;
  /** From the press until ChatGPT's page is open. */
  starting: boolean;
  pending?: ChatGPTPending;
  error?: string;
  /** Why the status can't be read; the next one that can clears it. */
  statusError?: string;
  models?: ChatgptModel[];
}

/** A tab that a press opened, to be sent somewhere once the address is known. */
export interface WaitingTab {
  readonly closed: boolean;
  goTo(address: string): void;
  close(): void;
}

interface PlanOptions {
  api: typeof chatgptSignIn;
  /** In a browser: nothing when it refuses. The shells open the page themselves. */
  openTab?(): WaitingTab | undefined;
  openPage(address: string): Promise<void>;
  /** On the phone: waits for ChatGPT's answer on an address of its own. */
  listen?(onAddress: (address: string) => void): Promise<{ port: number; stop(): unknown }>;
  isDesktop: boolean;
}

/** The listener's ChatGPT plan: how it stands, and the one sign-in that may be under way. */
export class PlanSignIn {
  readonly store = createStore<PlanState>(() => ({ loading: false, starting: false }));
  readonly #use: PlanOptions;
  readonly #set = this.store.setState;
  #open = false;
  /** Aborted once the attempt is over, however it ended. */
  #attempt: AbortController | undefined;
  #asked = 0;
  /** Questions up to this one were asked before something changed: their answers are old. */
  #outdated = 0;
  #welcomed = false;

  constructor(options: PlanOptions) {
    this.#use = options;
  }

  async open(): Promise<void> {
    this.#open = true;
    this.#set({ loading: true });
    await this.refresh();
    this.#set({ loading: false });
  }

  /** What is under way goes on at ChatGPT; nobody here waits for it any more. */
  close(): void {
    this.#open = false;
    this.#end();
  }

  refresh = async (): Promise<ChatgptStatus | undefined> => {
    const turn = ++this.#asked;
    try {
      const status = await this.#use.api.status();
      if (this.#open && turn > this.#outdated) this.#keep(status);
      return status;
    } catch (error) {
      if (this.#open) this.#set({ statusError: errorMessage(error) });
      return undefined;
    }
  };

  begin = async (options: ChatgptStart = {}): Promise<void> => {
    this.#end();
    const attempt = new AbortController();
    this.#attempt = attempt;
    const { signal } = attempt;
    const { api, openTab, openPage, isDesktop } = this.#use;
    this.#welcomed = false;
    this.#set({ error: undefined, starting: true });
    // Browsers let the press open a tab, but not an answer that comes after it.
    const tab = openTab?.();
    try {
      const loopbackPort = await this.#listen(signal);
      signal.throwIfAborted();
      const start = await api.start({ ...options, ...(loopbackPort && { loopbackPort }) });
      signal.throwIfAborted();
      const { authorizeUrl, listening } = start;
      if (!isHttpUrl(authorizeUrl ?? '')) throw new Error('ChatGPT sign-in could not be opened.');
      if (openTab) tab?.goTo(authorizeUrl);
      else await openPage(authorizeUrl);
      signal.throwIfAborted();
      const pending: ChatGPTPending = {
        start,
        blocked: openTab !== undefined && (!tab || tab.closed),
        local: loopbackPort !== undefined || (isDesktop && listening === true),
      };
      this.#set({ starting: false, pending });
      void this.#poll(signal);
    } catch (error) {
      tab?.close();
      if (signal.aborted) return;
      this.#end();
      this.#set({ error: errorMessage(error) });
    }
  };

  /** Ends the sign-in with the address that ChatGPT went back to. */
  paste = async (address: string): Promise<boolean> => {
    const attempt = this.#attempt;
    this.#set({ error: undefined });
    try {
      const status = await this.#use.api.finish(address);
      if (!this.#open) return true;
      this.#outdated = this.#asked;
      this.#keep(status);
      if (attempt === this.#attempt) this.#finished(status);
      return true;
    } catch (error) {
      // The attempt may have ended, or given way to another, while the server looked at this one.
      if (this.#open && attempt === this.#attempt) this.#set({ error: errorMessage(error) });
      return false;
    }
  };

  cancel = (): void => {
    this.#end();
    this.#use.api.cancel().catch(() => {});
  };

  /** Reads the status, which may say that the attempt has ended. */
  look = async (): Promise<void> => {
    const attempt = this.#attempt;
    const waits = this.store.getState().pending !== undefined;
    const status = await this.refresh();
    if (!status || !waits || attempt !== this.#attempt) return;
    const isOver = status.attempt ? status.attempt.status !== 'pending' : status.connected;
    if (isOver) this.#finished(status);
  };

  loadModels = async (): Promise<ChatgptModel[]> => {
    this.#set({ error: undefined });
    try {
      const { models } = await this.#use.api.models();
      if (this.#open) this.#set({ models });
      return models;
    } catch (error) {
      if (this.#open) this.#set({ error: errorMessage(error) });
      // The sign-in may be what ended.
      await this.refresh();
      return [];
    }
  };

  /** Whether ChatGPT confirmed that it forgot the sign-in. */
  disconnect = async (): Promise<boolean> => {
    try {
      const { revoked = false } = await this.#use.api.disconnect();
      this.#outdated = this.#asked;
      this.#set({ models: undefined, error: undefined });
      return revoked;
    } finally {
      await this.refresh();
    }
  };

  dismissWelcome = (): void => {
    this.#welcomed = true;
    const { status } = this.store.getState();
    if (status) this.#keep(status);
    this.#use.api.welcomed().catch(() => {});
  };

  #keep(status: ChatgptStatus): void {
    // An answer from before the welcome was put away must not bring it back.
    const welcome = status.welcome && !this.#welcomed;
    this.#set({ status: { ...status, welcome }, statusError: undefined });
  }

  #finished({ attempt }: ChatgptStatus): void {
    this.#end();
    if (attempt?.status !== 'error') return;
    this.#set({ error: attempt.message || 'ChatGPT sign-in did not finish.' });
  }

  #end(): void {
    this.#attempt?.abort();
    this.#attempt = undefined;
    this.#set({ starting: false, pending: undefined });
  }

  async #listen(signal: AbortSignal): Promise<number | undefined> {
    const listener = await this.#use.listen?.((address) => {
      if (!signal.aborted) void this.paste(address);
    });
    if (!listener) return undefined;
    const stop = () => void listener.stop();
    if (signal.aborted) stop();
    else signal.addEventListener('abort', stop, { once: true });
    return listener.port;
  }

  async #poll(signal: AbortSignal): Promise<void> {
    while (!signal.aborted) {
      await sleep(pollMs, signal);
      if (!signal.aborted) await this.look();
    }
  }
}
