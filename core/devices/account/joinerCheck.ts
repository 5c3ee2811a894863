import { constantTimeEqual } from '@/core/account';
import { base64urlEncode, minuteMs, randomBytes } from '@/core/text';
import { CodeTries } from './codeTries';
import { type PairingRecord, pairCode, pairCommitment } from './pairCode';
import type { PairingOptions } from './pairings';
import { type AbortReason, type Commit, isPairId, type PairMessage } from './pairMessages';

/** The check as the device that asks to join shows it. */
export interface IncomingPairing {
  from: string;
  /** At "approved" the other device has said yes, and the listener has yet to say so here. */
  stage: 'checking' | 'code' | 'approved';
  code?: string;
  /** The listener said so. */
  matches?: true;
}

interface Check extends IncomingPairing {
  commit: Commit;
  rn: string;
  ra?: string;
  limit: ReturnType<typeof setTimeout>;
}

export interface PairingProblem {
  from: string;
  reason: AbortReason;
}

const recordMs = 15 * minuteMs;
const maxRecords = 5;

/** The joiner's side of a check. */
export class JoinerCheck {
  problem?: PairingProblem;
  #check?: Check;
  #approved?: PairingRecord;
  #records: PairingRecord[] = [];
  readonly #options: PairingOptions;
  readonly #tries = new CodeTries();

  constructor(options: PairingOptions) {
    this.#options = options;
  }

  get shown(): IncomingPairing | undefined {
    if (this.#approved) {
      const { from, code } = this.#approved;
      return { from, stage: 'approved', code };
    }
    if (!this.#check) return undefined;
    const { from, stage, code, commit } = this.#check;
    const { matches } = this.#records.find(({ pid }) => pid === commit.pid) ?? {};
    return { from, stage, code, matches };
  }

  /** The listener saw that code on the other device too. */
  codeMatches(code: string): void {
    this.#records = this.records.map((record) =>
      record.code === code ? { ...record, matches: true } : record,
    );
    this.#options.onRecords(this.#records);
    this.#options.onChange();
  }

  /**
   * Whether an approval that follows this check counts. Whoever sits between the devices can run a
   * check of its own with this one and approve it: only the listener can tell whose code it was.
   */
  approved(record: PairingRecord): boolean {
    if (record.matches) return true;
    this.#end();
    this.#approved = record;
    return false;
  }

  /** An approval is known by them, also when this device was started anew in between. */
  get records(): PairingRecord[] {
    const now = this.#options.now();
    return this.#records.filter(({ at }) => now - at < recordMs);
  }

  restoreRecords(stored: readonly PairingRecord[]): void {
    const known = new Set(this.#records.map(({ pid }) => pid));
    this.#records.push(
      ...stored.filter((record) => isPairId(record?.pid) && record.code && !known.has(record.pid)),
    );
  }

  forgetRecords(): void {
    this.#records = [];
    this.#options.onRecords([]);
  }

  commitReceived(from: string, commit: Commit) {
    const { pid, pn } = commit;
    const { identity, accepting, timeoutMs, onChange } = this.#options;
    const mine = identity();
    if (!mine || !accepting()) return this.#abort(from, pid, 'not_pending');
    if (this.#check && this.#check.from !== from) return this.#abort(from, pid, 'busy');
    if (pn !== mine.publicKey) {
      this.#end();
      this.problem = { from, reason: 'key_mismatch' };
      this.#abort(from, pid, 'key_mismatch');
      return onChange();
    }
    if (!this.#tries.take(this.#options.now())) return this.#abort(from, pid, 'failed');
    this.#end();
    this.problem = undefined;
    const rn = base64urlEncode(randomBytes(32));
    const limit = setTimeout(() => this.#fail('timeout'), timeoutMs);
    this.#check = { from, stage: 'checking', commit, rn, limit };
    if (this.#tell(from, { k: 'nonce', pid, rn })) onChange();
    else this.#endWith('failed');
  }

  async revealReceived(from: string, pid: string, ra: string): Promise<void> {
    const check = this.#find(from, pid);
    const pn = this.#options.identity()?.publicKey;
    if (!check || check.ra || !pn) return;
    const { pa, c } = check.commit;
    const { rn } = check;
    const commitment = await pairCommitment({ pid, pa, pn, ra });
    if (this.#check !== check) return;
    if (!constantTimeEqual(commitment, c)) return this.#fail('bad_commit');
    check.ra = ra;
    const code = await pairCode({ pid, pa, pn, ra, rn });
    if (this.#check !== check) return;
    Object.assign(check, { code, stage: 'code' });
    const { now, onRecords, onChange } = this.#options;
    const others = this.records.filter((record) => record.pid !== pid);
    this.#records = [...others, { pid, from, pa, ra, rn, at: now(), code }].slice(-maxRecords);
    onRecords(this.#records);
    onChange();
  }

  aborted(from: string, pid: string, reason: AbortReason): void {
    if (this.#find(from, pid)) this.#endWith(reason);
  }

  undelivered(deviceId: string): void {
    if (this.#check?.from === deviceId) this.#endWith('failed');
  }

  stop(): void {
    this.#end();
    this.problem = undefined;
  }

  #find(from: string, pid: string): Check | undefined {
    const check = this.#check;
    return check?.from === from && check.commit.pid === pid ? check : undefined;
  }

  #tell = (to: string, message: PairMessage): boolean =>
    this.#options.send(to, JSON.stringify(message));

  #abort(to: string, pid: string, reason: AbortReason): void {
    this.#tell(to, { k: 'abort', pid, reason });
  }

  /** Ends the check for a reason that the approver has to hear. */
  #fail(reason: AbortReason): void {
    const check = this.#check;
    if (!check) return;
    this.#abort(check.from, check.commit.pid, reason);
    this.#endWith(reason);
  }

  #endWith(reason: AbortReason): void {
    const from = this.#check?.from;
    this.#end();
    if (from && reason !== 'cancelled') this.problem = { from, reason };
    this.#options.onChange();
  }

  #end(): void {
    clearTimeout(this.#check?.limit);
    this.#check = this.#approved = undefined;
  }
}
