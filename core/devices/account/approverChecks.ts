/*
 * Runs the approving device's half of a pairing, with one check per joining device in a map that
 * all the methods share. `start` sends a commitment to a random value; `nonceReceived` then takes
 * the joiner's value, reveals the committed one and derives the code; only after that does
 * `approval` give out the values. Timeouts, aborts and failed sends end in `#fail`, which keeps
 * the entry so that its problem can be shown, while `done` removes it. Both `start` and
 * `nonceReceived` wait in the middle, so afterwards they look whether their check is still the
 * current one.
 */
import { isPublicKey } from '@/core/account';
import { base64urlEncode, randomBytes } from '@/core/text';
import { CodeTries } from './codeTries';
import { type PairValues, pairCode, pairCommitment } from './pairCode';
import type { PairingOptions } from './pairings';
import type { AbortReason, PairMessage } from './pairMessages';

/** The check of a device that asks to join, as the device that may approve it shows it. */
export interface OutgoingPairing {
  deviceId: string;
  stage: 'connecting' | 'code' | 'failed' | 'offline';
  code?: string;
  problem?: string;
}

/**
 * `rn` is missing until the joiner answers. The values and the timer stay in here: `shown` strips
 * both from what it gives out.
 */
interface Check extends OutgoingPairing {
  values: Omit<PairValues, 'rn'> & { rn?: string };
  limit?: ReturnType<typeof setTimeout>;
}

const isRunning = ({ stage }: OutgoingPairing) => stage === 'connecting' || stage === 'code';

/** The approver's side: it commits to a value, hears the joiner's, and shows its own last. */
export class ApproverChecks {
  readonly #checks = new Map<string, Check>();
  readonly #options: PairingOptions;
  /**
   * One budget for all devices together: 15 codes within five minutes, whoever asks for them.
   */
  readonly #tries = new CodeTries();

  constructor(options: PairingOptions) {
    this.#options = options;
  }

  get shown(): ReadonlyMap<string, OutgoingPairing> {
    return new Map(
      [...this.#checks].map(([id, { values: _, limit: __, ...shown }]) => [id, shown]),
    );
  }

  async start(deviceId: string, pn: string): Promise<void> {
    const known = this.#checks.get(deviceId);
    // Starting again with the same key leaves a running check and its code alone. Another key, or
    // a check that has ended, begins anew.
    if (known && isRunning(known) && known.values.pn === pn) return;
    const pa = this.#options.identity()?.publicKey;
    if (!pa) throw new Error('Set up this device first');
    if (!isPublicKey(pn))
      throw new Error('That device cannot be approved (its key is not readable)');
    // Comes after the refusals above, so a start that throws leaves the former check as it was.
    this.done(deviceId);
    const values = { pid: random(16), pa, pn, ra: random(32) };
    const check: Check = { deviceId, stage: 'connecting', values };
    // Stored before the first wait, so that a cancel, an abort or a second start in the meantime
    // finds it.
    this.#checks.set(deviceId, check);
    // The limit runs from the start and goes on while the code is shown, since reaching that stage
    // doesn't clear it.
    check.limit = setTimeout(() => this.#fail(check, 'timeout'), this.#options.timeoutMs);
    const { pid } = values;
    const c = await pairCommitment(values);
    if (this.#isOver(check)) return;
    this.#send(check, { k: 'commit', pid, pa, pn, c });
    this.#options.onChange();
  }

  async nonceReceived(from: string, pid: string, rn: string): Promise<void> {
    const check = this.#find(from, pid);
    // Just the first nonce counts. Once `ra` is revealed, a joiner could choose a second one to
    // fit it.
    if (check?.stage !== 'connecting' || check.values.rn) return;
    if (!this.#tries.take(this.#options.now())) {
      this.#tell(from, { k: 'abort', pid, reason: 'failed' });
      return this.#fail(check, 'limit');
    }
    // Set before the send and the wait below, so a second nonce that arrives meanwhile is turned
    // away.
    check.values.rn = rn;
    if (!this.#send(check, { k: 'reveal', pid, ra: check.values.ra })) return;
    const code = await pairCode({ ...check.values, rn });
    // A check that failed during the wait is still in the map, so its stage has to be looked at as
    // well.
    if (this.#isOver(check) || check.stage !== 'connecting') return;
    Object.assign(check, { code, stage: 'code' });
    this.#options.onChange();
  }

  aborted(from: string, pid: string, reason: AbortReason): void {
    const check = this.#find(from, pid);
    if (check) this.#fail(check, reason);
  }

  /** The hub could not tell that device anything. */
  undelivered(deviceId: string, reason: string): void {
    const check = this.#checks.get(deviceId);
    const known = ['offline', 'limit'].includes(reason);
    if (check) this.#fail(check, known ? reason : 'not_allowed');
  }

  /** What an approval is made with; nothing until the listener has seen a code. */
  approval(deviceId: string): PairValues | undefined {
    const { stage, values } = this.#checks.get(deviceId) ?? {};
    return stage === 'code' && values?.rn ? { ...values, rn: values.rn } : undefined;
  }

  /** A device that was away has forgotten the check, which begins anew as it comes back. */
  presenceChanged(deviceId: string, isThere: boolean): void {
    const check = this.#checks.get(deviceId);
    if (check && !isThere) this.#fail(check, 'offline');
    else if (check?.stage === 'offline') this.#restart(check);
  }

  /** Another tab of this device has the line, and its code is the one that the joiner shows. */
  lineTaken(): void {
    // These checks keep their `rn`, so a late nonce can't bring the code back; `lineBack` restarts
    // them.
    for (const check of this.#checks.values())
      if (check.stage === 'code') Object.assign(check, { stage: 'connecting', code: undefined });
    this.#options.onChange();
  }

  /** What the joiner answered while this device had no line is lost. */
  lineBack(): void {
    // Walks over a copy, since a restart deletes the entry and adds it again, and a live walk over
    // the map would meet it anew without end.
    for (const check of [...this.#checks.values()])
      if (check.stage === 'connecting') this.#restart(check);
  }

  #restart({ deviceId, values }: Check): void {
    this.done(deviceId);
    void this.start(deviceId, values.pn).catch(() => {});
  }

  cancel(deviceId: string): void {
    const check = this.#checks.get(deviceId);
    if (!check) return;
    const { pid } = check.values;
    if (isRunning(check)) this.#tell(deviceId, { k: 'abort', pid, reason: 'cancelled' });
    this.done(deviceId);
    this.#options.onChange();
  }

  done(deviceId: string): void {
    clearTimeout(this.#checks.get(deviceId)?.limit);
    this.#checks.delete(deviceId);
  }

  stop(): void {
    for (const id of [...this.#checks.keys()]) this.done(id);
  }

  #find(from: string, pid: string): Check | undefined {
    const check = this.#checks.get(from);
    // A late message that belongs to an earlier check of the same device has another `pid` and is
    // ignored.
    return check?.values.pid === pid ? check : undefined;
  }

  /**
   * Compares the object and not just the id, because a restart puts a new check under the same id.
   */
  #isOver = (check: Check): boolean => this.#checks.get(check.deviceId) !== check;

  #tell = (to: string, message: PairMessage): boolean =>
    this.#options.send(to, JSON.stringify(message));

  #send(check: Check, message: PairMessage): boolean {
    const sent = this.#tell(check.deviceId, message);
    if (!sent) this.#fail(check, 'not_connected');
    return sent;
  }

  #fail(check: Check, problem: string): void {
    // The first problem stays: a check that has ended takes no second one.
    if (this.#isOver(check) || !isRunning(check)) return;
    clearTimeout(check.limit);
    const stage = problem === 'offline' ? 'offline' : 'failed';
    Object.assign(check, { stage, problem, code: undefined });
    this.#options.onChange();
  }
}

const random = (bytes: number) => base64urlEncode(randomBytes(bytes));
