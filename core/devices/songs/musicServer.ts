/*
 * Answers other devices that ask for a song's bytes or for a cover. `respond` checks the request
 * and hands it to `sendSong` or `sendCover`. A song is found by its published id, opened from the
 * stored blob or from an address, and written piece by piece. What goes wrong on the way is told
 * through the same answer.
 */
import { getBlob, type Track } from '@/core/db';
import { slots } from '@/core/flow';
import { songUrl } from '@/core/music';
import type { AnswerWriter } from '../links/answerWriter';
import type { SongResponder } from '../links/deviceLink';
import type { ArtBody, ReadBody } from '../links/frames';
import { answerError, ServeError } from '../serveError';
import type { SmallCover } from './smallCover';
import {
  byteRange,
  type FileLimits,
  missingFile,
  type OpenSong,
  openFile,
  openStored,
} from './songFile';

export interface MusicSources {
  /** This device shares its music now. */
  sharing(): boolean;
  approved(deviceId: string): boolean;
  /** By the ids that this device published. */
  song(shareId: string): Promise<Track | undefined>;
  art(artworkId: string): Promise<SmallCover | undefined>;
  /**
   * Gets the number of songs being sent now, not the change; covers are not counted.
   */
  onActive(songs: number): void;
  /** Where a song of a music folder is read. */
  deviceUrl?(track: Track): Promise<string>;
  limits?: Partial<FileLimits>;
}

const maxSongs = 6;
const maxCovers = 3;
/** The other device is to read the reason before it loses the link. */
const partingMs = 200;

/** Sends this device's songs and covers to the listener's other devices. */
export class MusicServer {
  private readonly sources: MusicSources;
  private readonly limits: FileLimits;
  private readonly coverSlot = slots(maxCovers);
  private songs = 0;

  constructor(sources: MusicSources) {
    this.sources = sources;
    this.limits = { fileStartMs: 20_000, fileReadMs: 20_000, ...sources.limits };
  }

  respond: SongResponder = async (request, answer, link) => {
    // Approval comes before sharing, so a device that is not approved gets the same refusal either
    // way and loses its link. One that is approved keeps the link while sharing is off.
    if (!this.sources.approved(link.peer)) {
      answer.error('not_sharing', 'This device does not share its music with that device');
      setTimeout(() => link.close('not-approved'), partingMs);
    } else if (!this.sources.sharing()) {
      answer.error('not_sharing', 'This device does not share its music right now');
    } else if (request.kind === 'art') {
      await this.coverSlot(() => this.sendCover(request.body, answer));
    } else if (this.songs >= maxSongs) {
      answer.error('busy', 'This device is sending too many songs at once');
    } else {
      // Counted before anything is awaited, so two requests that arrive together cannot both take
      // the last place. The `finally` gives the place back after a failure too.
      this.count(1);
      await this.sendSong(request.body, answer).finally(() => this.count(-1));
    }
  };

  private count(change: number) {
    this.songs += change;
    this.sources.onActive(this.songs);
  }

  private async sendSong({ song, start, end }: ReadBody, answer: AnswerWriter) {
    // Ends the reading of the file when the other device gives up, and also once sending is over
    // for any reason.
    const over = new AbortController();
    answer.signal.addEventListener('abort', () => over.abort());
    try {
      const opened = await this.open(song, { start, end }, over.signal);
      // The range can be settled only now, because the total is not known until the file is open.
      const range = byteRange(opened.total, start, end);
      answer.head({ total: opened.total, ...range, mime: opened.mime });
      // Waiting for each write keeps the file from being read faster than the link takes it.
      for await (const piece of opened.pieces(range)) await answer.write(piece);
      answer.end();
    } catch (error) {
      const message = (reason: string) => `The file could not be read: ${reason}`;
      answerError(answer, error, { code: 'read_failed', message });
    } finally {
      over.abort();
    }
  }

  private async open(
    shareId: string,
    range: { start: number; end?: number },
    signal: AbortSignal,
  ): Promise<OpenSong> {
    const track = await this.sources.song(shareId);
    if (track?.source === 'local') {
      const stored = await getBlob(track.ref);
      if (!stored) throw missingFile();
      return openStored(track, stored.blob);
    }
    // An unknown id has no track and ends here too.
    if (track?.source !== 'device') {
      throw new ServeError('not_found', 'This song is not shared from this device');
    }
    const address = await (this.sources.deviceUrl ?? songUrl)(track);
    return openFile(track, range, (headers) => fetch(address, { headers, signal }), this.limits);
  }

  private async sendCover({ art }: ArtBody, answer: AnswerWriter) {
    try {
      // The other device may have stopped waiting by the time a slot was free; the cover is then
      // not even looked up.
      if (answer.signal.aborted) return;
      const cover = await this.sources.art(art);
      if (!cover) throw new ServeError('not_found', 'No such cover here');
      const { bytes, mime } = cover;
      // `end` is the last byte itself: a cover of 5000 bytes goes from 0 to 4999.
      answer.head({ total: bytes.length, start: 0, end: bytes.length - 1, mime });
      await answer.write(bytes);
      answer.end();
      // What brought them holds them until the browser tidies up, which thousands of covers would
      // make it do again and again.
      structuredClone(bytes.buffer, { transfer: [bytes.buffer] });
    } catch (error) {
      const message = () => 'The cover could not be read';
      answerError(answer, error, { code: 'read_failed', message });
    }
  }
}
