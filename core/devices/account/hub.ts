/*
 * Keeps one socket to the server open and passes signals, pairing texts and binary frames between
 * the account's devices. `#connect` asks for a ticket and opens a socket, `#follow` listens to it,
 * and only the server's hello, handled in `#greeted`, resets the pauses and announces the line as
 * open. When a socket closes, `#closed` plans the next try: soon after a plain loss, later when
 * another connection of this device took over. All plans share one timer, and `#turn` makes
 * answers to outdated tries count for nothing.
 */
import type { SignalMessage } from '@/core/account';
import { createEmitter } from '@/core/flow';
import { ApiError } from '@/core/server';
import { type Bytes, concatBytes, minuteMs } from '@/core/text';
import type { LinkHub, LinkHubEvents } from '../links/types';
import type { SocketTicket } from './devicesApi';
import { HubSocket } from './hubSocket';
import { deviceIdBytes, hubBackoff, hubSocketUrl, idFromBytes, idToBytes } from './hubWire';
import { SignalBox } from './signalBox';
import type { TabTurn } from './tabTurn';

export interface HubEvents extends LinkHubEvents {
  /** Another device wrote into the account. */
  sync: undefined;
  /** A signal was refused since its sender's clock, or this device's, is wrong. */
  clock: { from: string; skewMs: number };
  pair: { from: string; data: string };
  'pair-failed': { to: string; reason: string };
}

export interface HubOptions {
  ticket(): Promise<SocketTicket>;
  /** Empty for the page's own origin. */
  baseUrl(): string;
  signalKey(): CryptoKey | undefined;
  me(): string | undefined;
  onWake(handler: () => void): () => void;
  /** The server doesn't know this device any more, or its sign-in. */
  onRefused(): void;
  /** In the shells the app has one window; a browser has tabs, which are all the same device. */
  singleWindow: boolean;
  visible(): boolean;
  /** Tells when the tab that has the connection is gone. */
  tabs?(next: () => void): TabTurn | undefined;
  log(text: string): void;
  socket?(address: string): WebSocket;
  random?(): number;
  now?(): number;
}

/** How the server closes a connection when this same device opens a newer one. */
export const replacedCode = 4000;
const refusedPauses = [30_000, 300_000] as const;
const parkedPauses = [minuteMs, 10 * minuteMs] as const;
/** A connection that held for so long wasn't taken away by a quarrel of two windows. */
const settledMs = 5 * minuteMs;
const wakePongMs = 5000;
/**
 * This limit and the one for pairing are in characters of text; the one for frames is in bytes and
 * includes the device id.
 */
const maxSignal = 32_768;
export const maxPairText = 4096;
const maxFrameBytes = 262_144;

const seconds = (ms: number) => `${Math.round(ms / 1000)} s`;

/** The answer stays the same until this device registers again or the listener signs in. */
const isRefusal = (error: unknown): error is ApiError =>
  error instanceof ApiError &&
  ([401, 403, 404].includes(error.status) || error.code === 'no_device');

/** This device's line to the account's other devices, kept open for as long as it runs. */
export class DeviceHub implements LinkHub {
  relay = false;
  iceServers: readonly RTCIceServer[] = [];
  /** The server's clock minus this device's, once known. */
  clockOffsetMs?: number;
  readonly #options: HubOptions;
  readonly #events = createEmitter<HubEvents>();
  readonly on = this.#events.on;
  readonly #signals: SignalBox;
  /** Raised by whatever makes a running try to connect pointless. */
  #turn = 0;
  /**
   * "parked" means that another tab has the line. Only `wake`, called from outside or by the
   * parked timer, leads back to "running".
   */
  #state: 'stopped' | 'running' | 'parked' = 'stopped';
  #connecting = false;
  #socket?: HubSocket;
  #online: readonly string[] = [];
  #timer?: ReturnType<typeof setTimeout>;
  #offWake?: () => void;
  #tabs?: TabTurn;
  /**
   * Each kind of trouble has its own count, so that its pauses grow by themselves. A greeting
   * resets the first two but not `#takeovers`: two windows that keep replacing each other are both
   * greeted every time, and would never slow down.
   */
  #attempts = 0;
  #refusals = 0;
  #takeovers = 0;

  constructor(options: HubOptions) {
    this.#options = options;
    this.#signals = new SignalBox({
      key: options.signalKey,
      me: options.me,
      now: () => this.now(),
      opened: (from, payload) => this.#events.emit('opened', { from, payload }),
      wrongTime: (from, skewMs) => this.#events.emit('clock', { from, skewMs }),
    });
  }

  get connected(): boolean {
    return this.#socket?.isOpen ?? false;
  }

  get me(): string | undefined {
    return this.#options.me();
  }

  get bufferedAmount(): number {
    return this.#socket?.bufferedAmount ?? 0;
  }

  /** The server refused the last try to connect. */
  get refused(): boolean {
    return this.#refusals > 0;
  }

  /** The server's time, as far as it is known. */
  now(): number {
    return this.#localNow() + (this.clockOffsetMs ?? 0);
  }

  /**
   * Spans of time are measured with this clock, which doesn't jump when the offset to the server
   * is corrected.
   */
  #localNow = (): number => (this.#options.now ?? Date.now)();

  online = (device: string): boolean => this.connected && this.#online.includes(device);

  start(): void {
    if (this.#state !== 'stopped') return;
    this.#state = 'running';
    this.#attempts = this.#refusals = this.#takeovers = 0;
    this.#offWake = this.#options.onWake(() => this.wake());
    // Made once and kept through `stop`, so a later start goes on with the same turn.
    this.#tabs ??= this.#options.tabs?.(() => this.wake());
    void this.#connect();
  }

  stop(): void {
    if (this.#state === 'stopped') return;
    // Set before the socket is dropped, so that `#closed` finds it and plans no new try.
    this.#state = 'stopped';
    this.#turn++;
    // The raised turn keeps a running `#connect` from clearing this itself, and a later `wake`
    // would then wait for it in vain.
    this.#connecting = false;
    this.#refusals = 0;
    clearTimeout(this.#timer);
    this.#offWake?.();
    this.#socket?.drop(1000, 'stopped');
  }

  wake(): void {
    if (this.#state === 'stopped') return;
    this.#state = 'running';
    // A line can look open although it died while the device slept; the ping finds out.
    if (this.connected) this.#socket?.ping(wakePongMs);
    else if (!this.#connecting && !this.#socket) {
      // Only the pauses after losses begin anew. The count of refusals stays, so waking often
      // doesn't hide that the server refuses.
      this.#attempts = 0;
      void this.#connect();
    }
  }

  async signal(device: string, message: SignalMessage): Promise<boolean> {
    if (!this.connected) return false;
    const data = await this.#signals.seal(device, message);
    if (!data || data.length > maxSignal) return false;
    // The line can be lost while the message is sealed; `#send` then answers false.
    return this.#send({ t: 'signal', to: device, data });
  }

  /**
   * True means that the text was handed to the socket. Whether it arrived is not known here; a
   * refusal comes later as "pair-failed".
   */
  sendPair(device: string, data: string): boolean {
    return data.length <= maxPairText && this.#send({ t: 'pair', to: device, data });
  }

  sendBinary(device: string, data: Bytes): boolean {
    const id = idToBytes(device);
    if (!id || data.length + deviceIdBytes > maxFrameBytes) return false;
    return this.#socket?.send(concatBytes(id, data)) ?? false;
  }

  #send(message: object): boolean {
    return this.#socket?.send(JSON.stringify(message)) ?? false;
  }

  async #connect(): Promise<void> {
    clearTimeout(this.#timer);
    const turn = ++this.#turn;
    const { ticket: askTicket, baseUrl, onRefused, log } = this.#options;
    this.#connecting = true;
    try {
      const { ticket, path = '/api/devices/socket', iceServers, relay } = await askTicket();
      // A stop or a newer try during the wait has raised the turn, and this ticket must not open a
      // second socket.
      if (turn !== this.#turn) return;
      this.iceServers = Array.isArray(iceServers) ? iceServers : [];
      this.relay = relay === true;
      const open = this.#options.socket ?? ((address: string) => new WebSocket(address));
      const address = hubSocketUrl(baseUrl() || globalThis.location?.origin || '', path, ticket);
      // Stays inside the `try`, so an address that can't be opened leads to another try like a
      // failed ticket does.
      this.#follow(open(address));
    } catch (error) {
      if (turn !== this.#turn) return;
      if (!isRefusal(error)) return this.#retry();
      // Counted before `onRefused` is called, so `refused` is already true for whoever listens.
      const delay = this.#pause(this.#refusals++, refusedPauses);
      const { status, code } = error;
      log(
        `hub: the server refused the socket ticket (${status} ${code}); trying again in ${seconds(delay)} or when the app wakes`,
      );
      // Planned before `onRefused`, so that a handler which stops the hub also clears this timer.
      this.#connectIn(delay);
      onRefused();
    } finally {
      // An outdated try must not clear the flag of the one that took its place.
      if (turn === this.#turn) this.#connecting = false;
    }
  }

  #follow(webSocket: WebSocket): void {
    const socket: HubSocket = new HubSocket(
      webSocket,
      {
        text: (text) => this.#received(socket, text),
        binary: (data) => {
          if (data.length < deviceIdBytes) return;
          const from = idFromBytes(data);
          // `subarray` gives a view on the received bytes without the id, not a copy.
          this.#events.emit('binary', { from, data: data.subarray(deviceIdBytes) });
        },
        closed: (code, reason) => this.#closed(socket, code, reason),
      },
      this.#localNow,
    );
    this.#socket = socket;
  }

  #closed({ greetedAt }: HubSocket, code: number, reason: string): void {
    // Cleared before the event, so a listener that asks for `connected` or `online` gets false.
    this.#socket = undefined;
    this.#online = [];
    // A socket that was never greeted was never announced as open, so its end is not announced
    // either.
    if (greetedAt !== undefined) this.#events.emit('close', { code, reason });
    if (this.#state === 'stopped') return;
    if (code === replacedCode) this.#replaced(greetedAt);
    else this.#retry();
  }

  #retry(): void {
    this.#connectIn(this.#pause(this.#attempts++));
  }

  /** A newer connection of this same device took the place of this one. */
  #replaced(greetedAt = this.#localNow()) {
    const { singleWindow, log, visible } = this.#options;
    if (this.#localNow() - greetedAt >= settledMs) this.#takeovers = 0;
    const before = this.#takeovers++;
    if (singleWindow) {
      // Begins one step further than after a loss, so with a middling random value the first pause
      // is about two seconds instead of one. That gives the newer connection time to settle.
      const delay = this.#pause(before + 1);
      log(
        `hub: the socket was replaced by a newer one of this device; connecting again in ${seconds(delay)}`,
      );
      return this.#connectIn(delay);
    }
    this.#state = 'parked';
    this.#tabs?.give();
    const delay = this.#pause(before, parkedPauses);
    log(
      `hub: another tab of this device took the socket; this one waits until it is shown again (or ${seconds(delay)} while shown)`,
    );
    clearTimeout(this.#timer);
    this.#timer = setTimeout(() => {
      // A hidden page does nothing here and sets no new timer; it stays parked until something
      // wakes it.
      if (this.#state !== 'parked' || !visible()) return;
      log('hub: taking the socket back after a while (this page is shown)');
      this.wake();
    }, delay);
  }

  #pause(attempt: number, range?: readonly [number, number]): number {
    return hubBackoff(attempt, (this.#options.random ?? Math.random)(), range);
  }

  #connectIn(delay: number): void {
    // There is only one plan at a time: a new one replaces a waiting retry as well as a parked
    // tab's timer.
    clearTimeout(this.#timer);
    this.#timer = setTimeout(() => void this.#connect(), delay);
  }

  #received(socket: HubSocket, text: string) {
    const message = readMessage(text);
    const { emit } = this.#events;
    const { from, data, online, now, to, reason } = message;
    // Reasons that the event's type doesn't know are replaced: "limit" for a failed signal becomes
    // "offline", but stays "limit" for a failed relay.
    const failed = (known: string[], otherwise: string) => ({
      to: String(to),
      reason: known.includes(String(reason)) ? String(reason) : otherwise,
    });
    // Nothing in a message is typed yet, so the cases check or convert what they use. An unknown
    // `t` matches none of them and is ignored.
    switch (message.t) {
      case 'hello':
        return this.#greeted(socket, message);
      case 'pong':
        return this.#takeTime(now, socket.ponged());
      case 'presence':
        this.#online = idList(online);
        return emit('presence', { online: this.#online });
      case 'devices':
      case 'sync':
        return emit(message.t);
      case 'removed':
        emit('removed');
        // Stops after the event, and for good: waking does nothing in this state, only a new
        // `start` does.
        return this.stop();
      case 'signal':
        if (typeof from === 'string' && typeof data === 'string')
          void this.#signals.receive(from, data);
        return;
      case 'pair':
        if (typeof from === 'string' && typeof data === 'string' && data.length <= maxPairText)
          emit('pair', { from, data });
        return;
      case 'signal-failed':
        return emit(
          'signal-failed',
          failed(['not_allowed'], 'offline') as HubEvents['signal-failed'],
        );
      case 'relay-failed':
        return emit(
          'relay-failed',
          failed(['limit', 'off'], 'offline') as HubEvents['relay-failed'],
        );
      case 'pair-failed':
        return emit('pair-failed', {
          to: String(to),
          reason: typeof reason === 'string' ? reason : 'not_allowed',
        });
    }
  }

  #greeted(socket: HubSocket, { me, now, online }: HubMessage) {
    const mine = this.me;
    // A hello without `me` is accepted; one that names another device is not, and the line closes
    // before anything is sent under the wrong id.
    if (!mine || (typeof me === 'string' && me !== mine)) {
      socket.drop(4003, 'not this device');
      return this.#events.emit('devices');
    }
    // The hello answers no ping, so there is no round trip to allow for.
    this.#takeTime(now, 0);
    socket.greeted();
    this.#tabs?.take();
    // Not done when the socket merely opens: a server that accepts and then closes at once still
    // gets longer and longer pauses.
    this.#attempts = this.#refusals = 0;
    this.#online = idList(online);
    this.#events.emit('open', { me: mine, online: this.#online });
  }

  #takeTime(now: unknown, roundTripMs: number): void {
    // Takes the answer to have been on its way for half the round trip. With a server time of
    // 100,000, a round trip of 200 and a local time of 99,000, the offset is 1,100. Anything but a
    // positive, finite number leaves the last offset in place.
    if (typeof now === 'number' && Number.isFinite(now) && now > 0)
      this.clockOffsetMs = Math.round(now + roundTripMs / 2 - this.#localNow());
  }
}

type HubMessage = Record<string, unknown>;

function readMessage(text: string): HubMessage {
  try {
    // `Object` makes valid JSON that is no object, such as `null` or `5`, into something whose
    // fields are simply undefined.
    return Object(JSON.parse(text));
  } catch {
    return {};
  }
}

const idList = (ids: unknown): string[] =>
  Array.isArray(ids) ? ids.filter((id) => typeof id === 'string') : [];
