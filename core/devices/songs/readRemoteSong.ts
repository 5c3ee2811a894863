/*
 * Answers a player's request for part of a song with bytes from the device that has it.
 * `SongRead.run` first gives what `ReadAhead` holds, then `connect` gets a link and `readOver`
 * passes on what it brings. Failures come back as values, and `run` decides whether to try another
 * link or to return them. `readRemoteSong` turns a final one into a status, a log line and an
 * answer to the player.
 */
import { serial, sleep } from '@/core/flow';
import { parseRemoteRef } from '@/core/music';
import { logDevices, setRemoteStatus, shortSongId } from '@/core/player';
import { errorMessage } from '@/core/text';
import type { DeviceLink } from '../links/deviceLink';
import type { LinkOpener } from '../links/deviceLinks';
import { LinkError } from '../links/linkError';
import type { RequestHandle } from '../links/linkRequests';
import type { ReadAhead } from './readAhead';
import type { BridgeAnswer, BridgeRequest, SongHead } from './types';

/**
 * Without `again` a failure is final, even in the middle of a song.
 */
interface Failure {
  code: string;
  message: string;
  /** The link broke before anything came of it, or there is none: another one may do. */
  again?: 'now' | 'later';
}

/**
 * Also serves as the list of codes that blame the link: only these can lead to another try from
 * `readOver`. Other codes keep the message they came with.
 */
const lostTexts: Record<string, string> = {
  no_answer: 'The device did not answer',
  link_lost: 'The connection to the device was lost',
};

const statusEveryMs = 1000;

/** In the middle of a song the player has music left for a while, and a train leaves its tunnel. */
const patienceMs = 15_000;
const nextTryMs = 500;
/** Failures to connect that may pass. */
const passing = ['offline', 'no_hub', 'unreachable'];

interface ReadRoads {
  links: LinkOpener;
  ahead: ReadAhead;
  /** The listener has heard some of the song. */
  hasBegun(ref: string): boolean;
}

/** Answers one request of a shell's player from the device that has the song. */
export async function readRemoteSong(
  roads: ReadRoads,
  request: BridgeRequest,
  answer: BridgeAnswer,
  signal: AbortSignal,
): Promise<void> {
  const fail = async (code: string, message: string) => {
    try {
      await answer.fail(code, message);
    } catch {
      // The player has let go of the song.
    }
  };
  const at = parseRemoteRef(request.song);
  if (!at) return fail('not_found', 'Not a song of your devices');
  if (signal.aborted) return;
  const read = new SongRead(request, answer, signal);
  // A rejection counts as no failure, because then there is no player left to tell.
  const failure = await read.run(roads, at).catch((): undefined => undefined);
  if (!failure || signal.aborted) return;
  setRemoteStatus(request.song, 'failed', failure.code);
  logDevices(`remote song ${shortSongId(request.song)} failed: ${failure.code} (${read.story()})`);
  await fail(failure.code, failure.message);
}

/** One read, over as many links as it takes. Rejects when the player has let go of the song. */
class SongRead {
  private readonly request: BridgeRequest;
  private readonly answer: BridgeAnswer;
  private readonly signal: AbortSignal;
  /**
   * Set once for the whole read, so the patience runs across all tries and does not start afresh
   * with each.
   */
  private readonly beganAt = Date.now();
  private linkMs = 0;
  private tries = 0;
  private kind?: string;
  private headMs?: number;
  private notedAt = 0;
  /** Bytes from before the link's, which the player has not taken yet. */
  private aheadBytes = 0;
  private reading?: RequestHandle;

  constructor(request: BridgeRequest, answer: BridgeAnswer, signal: AbortSignal) {
    this.request = request;
    this.answer = answer;
    this.signal = signal;
    // The link may be credited only for bytes that it sent itself. With 1000 bytes from the
    // read-ahead still open, a report of 1500 uses up those 1000 and passes 500 on to the link.
    answer.onConsumed?.((bytes) => {
      const known = Math.min(bytes, this.aheadBytes);
      this.aheadBytes -= known;
      if (bytes > known) this.reading?.consumed(bytes - known);
    });
  }

  async run(
    { links, ahead, hasBegun }: ReadRoads,
    { deviceId, songId }: { deviceId: string; songId: string },
  ): Promise<Failure | undefined> {
    const { song: ref, end } = this.request;
    setRemoteStatus(ref, 'waiting');
    const begun = await this.answerAhead(ahead);
    if (begun?.complete) return undefined;
    // Goes on at the byte after those read ahead, or at the requested start when there were none.
    const start = begun?.next ?? this.request.start;
    while (!this.signal.aborted) {
      const link = await this.connect(links, deviceId);
      if (this.signal.aborted) break;
      const range = { song: songId, start, end };
      const failure = 'read' in link ? await this.readOver(link, range, begun?.total) : link;
      // What was read ahead belongs to a different state of the song, so it is dropped and a later
      // request does not begin with it again.
      if (failure?.code === 'changed') {
        ahead.drop(ref);
        return { code: 'read_failed', message: failure.message };
      }
      const hasMusic = hasBegun(ref) && Date.now() - this.beganAt < patienceMs;
      // Without music to bridge the gap, only a broken link gets a second try, and only once, as
      // `tries` is 1 just after the first. With music, both kinds of passing failure are tried
      // again until 15 s after the read began.
      const again = hasMusic || (failure?.again === 'now' && this.tries === 1);
      // Success leaves here as well: there is no failure, so `undefined` is returned.
      if (!failure?.again || !again) return failure;
      setRemoteStatus(ref, 'retrying', failure.code);
      if (failure.again === 'later') await sleep(nextTryMs, this.signal);
    }
    return undefined;
  }

  story(): string {
    const { linkMs, kind, headMs, tries } = this;
    return [
      `link ${linkMs} ms${kind ? ` ${kind}` : ''}`,
      headMs === undefined ? 'no head' : `head after ${headMs} ms`,
      `${Date.now() - this.beganAt} ms in all`,
      tries === 1 ? '1 try' : `${tries} tries`,
      `from byte ${this.request.start}`,
    ].join(', ');
  }

  /** Begins with what was read ahead. */
  private async answerAhead(ahead: ReadAhead) {
    const { song, start, end } = this.request;
    const known = await ahead.take(song, start, this.signal);
    if (!known || this.signal.aborted) return undefined;
    const { total, mime, bytes } = known;
    const last = Math.min(end ?? total - 1, total - 1);
    // For a song of 1,000,000 bytes asked for from 0 with 524,288 read ahead, `last` is 999,999
    // and `next` is 524,288, so the link goes on from there. If only bytes 0 to 99 were asked for,
    // `next` is 100, which is past `last`, and the answer is complete.
    const next = Math.min(last + 1, bytes.length);
    this.headCame();
    // The head promises the whole range, not just the part at hand, so no second head may follow
    // from the link.
    await this.answer.head({ total, start, end: last, mime });
    const part = bytes.slice(start, next);
    // Counted before the chunk is handed over, since the player may report bytes as taken while
    // that call is still running.
    this.aheadBytes += part.length;
    await this.answer.chunk(part);
    const complete = next > last;
    if (complete) await this.answer.end();
    return { total, next, complete };
  }

  private async connect(links: LinkOpener, deviceId: string): Promise<DeviceLink | Failure> {
    const askedAt = Date.now();
    this.tries++;
    try {
      const link = await links.open(deviceId);
      this.kind = link.kind;
      return link;
    } catch (error) {
      const reason = error instanceof LinkError ? error.code : 'unreachable';
      // Only these three reasons reach the player by name. `not_sharing` is not among the passing
      // ones, so it ends the read at once.
      const code = ['offline', 'not_sharing', 'no_hub'].includes(reason) ? reason : 'unreachable';
      const again = passing.includes(reason) ? 'later' : undefined;
      return { code, message: errorMessage(error), again };
    } finally {
      this.linkMs += Date.now() - askedAt;
    }
  }

  /** With an expected size the answer has its head already, and the song goes on from there. */
  private readOver(
    link: DeviceLink,
    range: { song: string; start: number; end?: number },
    expectedTotal?: number,
  ): Promise<Failure | undefined> {
    const { answer, signal } = this;
    const { song: ref } = this.request;
    return new Promise((resolve, reject) => {
      const inTurn = serial();
      let settled = false;
      let headed = false;
      const settle = (failure?: Failure) => {
        settled = true;
        signal.removeEventListener('abort', stop);
        resolve(failure);
      };
      const letGo = (error: unknown) => {
        reading.cancel();
        settle();
        reject(error);
      };
      const stop = () => {
        reading.cancel();
        settle();
      };
      // In the order in which it came, each when the one before is done with.
      const tell = (call: () => void | Promise<void>) =>
        void inTurn(async () => {
          // Calls that are still queued when the read is settled are dropped.
          if (!settled) await call();
        }).catch(letGo);

      // The player already has bytes from the read-ahead. Another total or start would join parts
      // that do not belong together.
      const isExpected = (head: SongHead) =>
        head.total === expectedTotal && head.start === range.start;
      const reading = link.read(range, {
        head: (head) => {
          // Set at once and not in the queue, so that an error right behind the head already finds
          // it.
          headed = true;
          this.headCame();
          if (expectedTotal === undefined) tell(() => answer.head(head));
          else if (!isExpected(head)) {
            reading.cancel();
            settle({ code: 'changed', message: 'The song changed on the other device' });
          }
        },
        data: (bytes) => {
          this.noteStreaming();
          // Taken before the chunk is handed over, because an array whose buffer has been
          // transferred reports a length of 0.
          const { length } = bytes;
          tell(async () => {
            await answer.chunk(bytes);
            // A player that cannot report what it took is credited as soon as the chunk is
            // accepted. For the others the constructor passes the credit on, and doing both would
            // count the bytes twice.
            if (!answer.onConsumed) reading.consumed(length);
          });
        },
        end: () =>
          tell(async () => {
            await answer.end();
            settle();
          }),
        error: (code, message) => {
          const lost = lostTexts[code];
          const failure = { code, message: lost ?? message };
          // Before the head, this link has given the player nothing, so another can start at the
          // same byte. After it, the failure waits its turn behind the chunks that already came,
          // and it is final.
          if (lost && !headed) settle({ ...failure, again: 'now' });
          else tell(() => settle(failure));
        },
        slow: () => setRemoteStatus(ref, 'slow'),
      });
      this.reading = reading;
      signal.addEventListener('abort', stop);
      // A signal that was aborted earlier does not call a listener added now, so it is checked by
      // hand.
      if (signal.aborted) stop();
    });
  }

  private headCame() {
    // Keeps the time of the first head, even if a later link brings another.
    this.headMs ??= Date.now() - this.beganAt;
    // Makes the next note go out at once instead of waiting for the second to pass.
    this.notedAt = 0;
    this.noteStreaming();
  }

  private noteStreaming() {
    const now = Date.now();
    if (now - this.notedAt < statusEveryMs) return;
    this.notedAt = now;
    setRemoteStatus(this.request.song, 'streaming');
  }
}
