/*
 * Runs two Pairings objects against each other in memory, with the real key and code functions.
 * What one sends is parsed, perhaps changed, and handed to the other's onMessage, so a test can
 * play an honest server or a meddling one. A check goes from commit to nonce to reveal, after
 * which both sides show a code. Replies are handled asynchronously, so tests have to settle them
 * before they look at what is shown.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { newDeviceKeyPair, parseWrappedKey, wrapAccountKeySigned } from '@/core/account';
import { randomBytes } from '@/core/text';
import { checkApprovalMac, pairCodeText, pairMacKey } from './pairCode';
import { Pairings } from './pairings';

/**
 * Changes the parsed message in place; what it returns is not used.
 */
type Change = (message: Record<string, unknown>) => void;

/**
 * The options that the tests share. The timeout is also the time by which the last test moves its
 * clock.
 */
const atRest = { onChange() {}, onRecords() {}, now: Date.now, timeoutMs: 180_000 };
/**
 * Has the 43 characters that parsePairMessage asks of a commitment or random value, so a message
 * with it gets past the parser and is judged by the check itself.
 */
const value = 'A'.repeat(43);

/** Two devices, and between them a server that may change what they tell each other. */
async function twoDevices(change: Change = () => {}) {
  const keys = { approver: await newDeviceKeyPair(), joiner: await newDeviceKeyPair() };
  // The handling of each delivered message, in the order of sending.
  const settled: Promise<void>[] = [];
  const device = (me: 'approver' | 'joiner', other: () => Pairings) =>
    new Pairings({
      // The receiver gets the sender's own name as the origin: these tests change what a message
      // says, not whom it comes from.
      send(_, text) {
        const message = JSON.parse(text);
        change(message);
        settled.push(other().onMessage(me, JSON.stringify(message)));
        return true;
      },
      ...atRest,
      identity: () => keys[me],
      accepting: () => me === 'joiner',
    });
  // The other side is passed as a function because joiner does not exist yet when approver is
  // made; it is looked up only once something is sent.
  const approver: Pairings = device('approver', () => joiner);
  const joiner: Pairings = device('joiner', () => approver);
  await approver.approver.start('joiner', keys.joiner.publicKey);
  const settle = async () => {
    // The length is read again on each round, since handling one message can send the next: the
    // commit adds a nonce, and the nonce a reveal. Promise.all would wait only for those present
    // when it was called.
    for (let at = 0; at < settled.length; at++) await settled[at];
  };
  await settle();
  const shown = () => approver.approver.shown.get('joiner');
  return { keys, approver, joiner, shown, settle };
}

it('shows the same six digits on both devices, and knows the approval that follows', async () => {
  const { keys, approver, joiner, shown } = await twoDevices();
  expect(shown()?.code).toMatch(/^\d{3} \d{3}$/);
  expect(joiner.joiner.shown).toEqual({ from: 'approver', stage: 'code', code: shown()?.code });

  const values = approver.approver.approval('joiner');
  if (!values) throw new Error('There is no approval');
  const { pid, pn } = values;
  // Closes a fresh random account key for the joiner and signs it with the key of this check; only
  // the name of the signer varies.
  const wrap = async (by: string) => {
    const macKey = await pairMacKey(keys.approver.privateJwk, pn, values);
    const signer = { by, pid, macKey };
    return parseWrappedKey(await wrapAccountKeySigned(randomBytes(32), 'key', 'id', pn, signer));
  };
  const [record] = joiner.joiner.records;
  if (!record) throw new Error('The joiner kept nothing');
  const { privateJwk } = keys.joiner;
  const good = await wrap('approver');
  expect(await checkApprovalMac(good, record, privateJwk)).toBe(true);
  expect(await checkApprovalMac(await wrap('stranger'), record, privateJwk)).toBe(false);
  // This box comes from a second wrap and so holds another random key. Put under the first one's
  // signature it has to be refused, or a server could swap the account key.
  const { box } = await wrap('approver');
  expect(await checkApprovalMac({ ...good, box }, record, privateJwk)).toBe(false);
  expect(pairCodeText(42)).toBe('000 042');
});

it('lets an approval count once the listener saw that very code on the other device', async () => {
  const { joiner, shown } = await twoDevices();
  const code = shown()?.code ?? '';
  const counts = () => joiner.joiner.records.map((record) => joiner.joiner.approved(record));
  // A code that differs from the one shown still moves the screen on to 'approved', but the record
  // doesn't count. Only the very code that was shown makes it count.
  joiner.joiner.codeMatches('000 000');
  expect(counts()).toEqual([false]);
  expect(joiner.joiner.shown).toEqual({ from: 'approver', stage: 'approved', code });
  joiner.joiner.codeMatches(code);
  expect(counts()).toEqual([true]);
});

// Each row gives a name, the stage while the line is gone, how it goes and how it comes back.
it.each<
  [string, string, (checks: Pairings['approver']) => void, (checks: Pairings['approver']) => void]
>([
  [
    'the joiner was away',
    'offline',
    (checks) => checks.presenceChanged('joiner', false),
    (checks) => checks.presenceChanged('joiner', true),
  ],
  [
    'another tab had the line',
    'connecting',
    (checks) => checks.lineTaken(),
    (checks) => checks.lineBack(),
  ],
])('shows a new code on both devices after %s', async (_, stage, leave, comeBack) => {
  const { approver, joiner, shown, settle } = await twoDevices();
  const before = shown()?.code;
  leave(approver.approver);
  expect(shown()).toMatchObject({ stage, code: undefined });
  comeBack(approver.approver);
  // Coming back starts a new check that hands out no promise here, so messages may be added after
  // a settle has ended. Settling is repeated until the code is there.
  await vi.waitFor(async () => {
    await settle();
    expect(shown()?.stage).toBe('code');
  });
  expect(shown()?.code).not.toBe(before);
  expect(joiner.joiner.shown?.code).toBe(shown()?.code);
});

describe('a server in the middle that exchanges', () => {
  let other: string;
  beforeEach(async () => {
    other = (await newDeviceKeyPair()).publicKey;
  });

  // Each row gives what is exchanged, the kind of message that carries it, the replacement, and
  // the reason that both devices should report.
  it.each<[string, string, () => Record<string, string>, string | undefined]>([
    ["the approver's key", 'commit', () => ({ pa: other }), 'bad_commit'],
    ["the joiner's key", 'commit', () => ({ pn: other }), 'key_mismatch'],
    ['the commitment', 'commit', () => ({ c: value }), 'bad_commit'],
    ["the approver's value", 'reveal', () => ({ ra: value }), 'bad_commit'],
    // The joiner's value is open: then the digits differ, which the listener sees.
    ["the joiner's value", 'nonce', () => ({ rn: value }), undefined],
  ])('%s is found out', async (_, kind, change, problem) => {
    const { joiner, shown } = await twoDevices((message) => {
      if (message.k === kind) Object.assign(message, change());
    });
    expect(joiner.joiner.problem?.reason).toBe(problem);
    expect(shown()).toMatchObject(problem ? { stage: 'failed', problem } : { stage: 'code' });
    // A joiner whose check failed may show no code; 'none' keeps two missing codes from passing
    // for equal ones.
    expect(shown()?.code).not.toBe(joiner.joiner.shown?.code ?? 'none');
  });
});

it('makes no codes without end for a server that waits until two are alike', async () => {
  const { keys } = await twoDevices();
  // Nonces are what the joiner sends, reveals what the approver sends. Each gives away a value
  // from which a code can be made, so these are what the limit has to hold down.
  const count = { nonce: 0, reveal: 0 };
  const commit = { k: 'commit', pid: 'A'.repeat(22), pa: keys.approver.publicKey, c: value };
  const device = (me: 'approver' | 'joiner'): Pairings =>
    new Pairings({
      ...atRest,
      send(_, text) {
        const { k, pid } = JSON.parse(text) as { k: keyof typeof count; pid: string };
        // Anything that isn't counted, such as the approver's commit, is answered at once with a
        // nonce, as if the joiner had sent it.
        if (k in count) count[k]++;
        else void approver.onMessage('joiner', JSON.stringify({ k: 'nonce', pid, rn: value }));
        return true;
      },
      identity: () => keys[me],
      accepting: () => true,
    });
  const [approver, joiner] = [device('approver'), device('joiner')];
  const pn = keys.joiner.publicKey;
  for (let at = 0; at < 20; at++) {
    await joiner.onMessage('approver', JSON.stringify({ ...commit, pn }));
    // Ends the check of the round before, so that start begins a new one.
    approver.approver.done('joiner');
    await approver.approver.start('joiner', pn);
    // An empty text is no message and changes nothing, but it waits its turn behind the nonce
    // queued during start. Once it is done, that nonce has been handled too.
    await approver.onMessage('joiner', '');
  }
  // Of 20 rounds on each side, 15 get through and the last five send nothing that counts.
  expect(count).toEqual({ nonce: 15, reveal: 15 });
  expect(approver.approver.shown.get('joiner')?.problem).toBe('limit');
});

it('gives up on a code that nobody answered', async () => {
  // The fake timers have to be there before the devices start their timeouts. Only these two
  // functions are replaced, so promises and key functions run as usual.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const { joiner, shown } = await twoDevices();
  vi.advanceTimersByTime(180_000);
  vi.useRealTimers();
  expect(shown()).toMatchObject({ stage: 'failed', problem: 'timeout' });
  expect(joiner.joiner.problem?.reason).toBe('timeout');
});
