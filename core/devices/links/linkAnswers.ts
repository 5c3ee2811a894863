/*
 * Answers what the other device asks for over a link: songs, art and model requests. receive()
 * takes the frames; a read, art or fetch opens an AnswerWriter kept under its request number, and
 * the handlers write into it. A fetch with content is first collected from body frames into one
 * buffer and handed on when whole. An answer leaves the map when it is over, cancelled or stopped,
 * along with any content held for it.
 */
import { type Bytes, errorMessage } from '@/core/text';
import { AnswerWriter } from './answerWriter';
import { clampWindow } from './credit';
import type { ArtBody, FetchBody, LinkFrame, ReadBody } from './frames';
import type { LinkWire } from './linkWire';

export type SongRequest = { kind: 'read'; body: ReadBody } | { kind: 'art'; body: ArtBody };

export interface AnswerHandlers {
  song?: (request: SongRequest, answer: AnswerWriter) => void | Promise<void>;
  model?: (request: FetchBody, body: Bytes, answer: AnswerWriter) => void | Promise<void>;
}

/** The request itself comes in pieces and is held whole. */
const maxRequestBytes = 26_214_400;
/** Of all requests whose content is still coming. */
const maxHeldBytes = 4 * maxRequestBytes;
/** Far more than any device has use for. */
const maxOpen = 500;

interface Collecting {
  request: FetchBody;
  body: Bytes;
  bytes: number;
}

type RequestFrame = Extract<LinkFrame, { type: 'read' | 'art' | 'fetch' }>;

/** The requests of the other device that are being answered. */
export class LinkAnswers {
  private readonly wire: LinkWire;
  private readonly handlers: AnswerHandlers;
  private readonly creditWaitMs: number;
  private readonly answers = new Map<number, AnswerWriter>();
  private readonly collecting = new Map<number, Collecting>();

  constructor(wire: LinkWire, handlers: AnswerHandlers, creditWaitMs: number) {
    this.wire = wire;
    this.handlers = handlers;
    this.creditWaitMs = creditWaitMs;
  }

  get size() {
    return this.answers.size;
  }

  /** False when the other device breaks the rules. */
  receive(frame: LinkFrame): boolean {
    switch (frame.type) {
      case 'read':
      case 'art':
      case 'fetch':
        return this.begin(frame);
      case 'body':
        return this.collect(frame.req, frame.data);
      case 'credit':
        // Credit and cancel can cross with the end of an answer, so an unknown number is no
        // breach.
        this.answers.get(frame.req)?.grant(frame.bytes);
        return true;
      case 'cancel': {
        const answer = this.answers.get(frame.req);
        if (!answer) return true;
        this.forget(answer);
        answer.abort();
        this.wire.finished(answer.song);
        return true;
      }
      default:
        return true;
    }
  }

  /** Empties itself first, so that nothing that hears of it finds an old answer. */
  stop() {
    const answers = [...this.answers.values()];
    this.answers.clear();
    this.collecting.clear();
    for (const answer of answers) answer.abort();
  }

  private begin(frame: RequestFrame): boolean {
    // Two open answers under one number could not be told apart; a number whose answer is over may
    // come again.
    if (this.answers.has(frame.req)) return false;
    const answer: AnswerWriter = new AnswerWriter({
      wire: this.wire,
      req: frame.req,
      song: frame.type === 'read',
      credit: clampWindow(frame.body.window),
      creditWaitMs: this.creditWaitMs,
      over: () => {
        this.forget(answer);
        this.wire.finished(answer.song);
      },
    });
    this.answers.set(frame.req, answer);
    // The counterpart is finished(), in over and in cancel, so this comes before a refusal or a
    // handler can end the answer.
    this.wire.used();
    // The new answer is already counted: with 500 open, the next makes 501 and is refused.
    if (this.size > maxOpen) answer.error('busy', 'This device is answering too much at once');
    else if (frame.type === 'fetch') this.beginModel(frame.body, answer);
    else this.answerSong(frame, answer);
    return true;
  }

  private answerSong(frame: Exclude<RequestFrame, { type: 'fetch' }>, answer: AnswerWriter) {
    const { song } = this.handlers;
    if (!song) return answer.error('not_sharing', 'This device does not share its music');
    const request = { kind: frame.type, body: frame.body } as SongRequest;
    void answered(answer, () => song(request, answer));
  }

  private beginModel(request: FetchBody, answer: AnswerWriter) {
    if (!this.handlers.model) {
      answer.error('not_supported', 'This device does not answer model requests');
    } else if (request.size > maxRequestBytes) {
      answer.error('too_large', 'That request is too large');
    } else if (request.size === 0) {
      this.answerModel(request, new Uint8Array(), answer);
    } else if (request.size > maxHeldBytes - this.heldBytes) {
      answer.error('busy', 'This device is answering too many model requests at once');
    } else {
      // The full size is set aside at once and counted so by heldBytes: four requests of the
      // largest size leave 0 of the 104,857,600 bytes, and a fifth with content is busy until one
      // completes or ends.
      const body = new Uint8Array(request.size);
      this.collecting.set(answer.req, { request, body, bytes: 0 });
    }
  }

  private collect(req: number, data: Bytes): boolean {
    const collecting = this.collecting.get(req);
    const answer = this.answers.get(req);
    // Pieces of a refused or cancelled request may still be under way; they are dropped.
    if (!collecting || !answer) return true;
    // The count before this piece is its place in the buffer. With a size of 10, pieces of 6 and 4
    // land at 0 and 6 and complete it; a second piece of 5 makes 11 and returns false before it is
    // written.
    const { request, body, bytes } = collecting;
    collecting.bytes += data.length;
    if (collecting.bytes > request.size) return false;
    body.set(data, bytes);
    if (collecting.bytes < request.size) return true;
    this.collecting.delete(req);
    this.answerModel(request, body, answer);
    return true;
  }

  private get heldBytes() {
    return [...this.collecting.values()].reduce((sum, { body }) => sum + body.length, 0);
  }

  private answerModel(request: FetchBody, body: Bytes, answer: AnswerWriter) {
    void answered(answer, () => this.handlers.model?.(request, body, answer));
  }

  private forget({ req }: AnswerWriter) {
    this.answers.delete(req);
    this.collecting.delete(req);
  }
}

/**
 * The work is called inside the try, so a handler that throws at once and one whose promise fails
 * both end in an error answer.
 */
async function answered(answer: AnswerWriter, work: () => void | Promise<void>) {
  try {
    await work();
  } catch (error) {
    answer.error('read_failed', errorMessage(error));
  }
}
