/*
 * Answers model requests from the listener's other devices by calling the model here and streaming
 * its answer back. `respond` admits or refuses a request and counts it; `run` then prepares the
 * call, makes it and copies the answer piece by piece. One abort controller ties the steps
 * together: it fires when the asking device goes away, when the model is silent for too long and
 * when the run is over. Failures on the way become an error on the same answer.
 */
import {
  chatgptChatPath,
  isChatgptBrain,
  type ModelProvider,
  type ProviderKind,
} from '@/core/brains';
import { abortable } from '@/core/flow';
import { type FetchOptions, proxyErrorHeader } from '@/core/platform';
import type { Bytes } from '@/core/text';
import type { AnswerWriter } from '../links/answerWriter';
import type { ModelResponder } from '../links/deviceLink';
import type { FetchBody, HeaderMap } from '../links/frames';
import { answerError, ServeError } from '../serveError';
import { buildModelRequest, type PlanChat, parsePlanChat } from './modelRequest';

export interface ModelSources {
  /** This device's id. */
  me(): string | undefined;
  /** The listener lets other devices use the models here. */
  enabled(): boolean;
  approved(deviceId: string): boolean;
  provider(kind: ProviderKind, id: string): Promise<ModelProvider | undefined>;
  fetch(address: string, options: FetchOptions): Promise<Response>;
  /** Only the desktop app can run a ChatGPT plan. */
  planChat?(chat: PlanChat, signal: AbortSignal): Promise<Response>;
  /**
   * Told the total over all devices whenever a request begins or ends.
   */
  onActive(requests: number): void;
  /**
   * Applies to GET requests only; 60 seconds when left out.
   */
  idleMs?: number;
  maxAnswerBytes?: number;
}

const maxPerDevice = 4;
/** The other device is to read the reason before it loses the link. */
const partingMs = 200;
const passedAnswerHeaders = ['content-type', 'retry-after', 'x-request-id', 'request-id'];

/** Runs this device's models for the listener's other devices. The keys stay here. */
export class ModelServer {
  private readonly sources: ModelSources;
  /**
   * Open requests by device. A device without any has no entry.
   */
  private readonly running = new Map<string, number>();

  constructor(sources: ModelSources) {
    this.sources = sources;
  }

  /**
   * The order counts: a device that is not approved learns nothing of the other settings, and it
   * alone loses its link.
   */
  respond: ModelResponder = async (request, body, answer, link) => {
    const { peer } = link;
    if (!this.sources.approved(peer)) {
      answer.error('not_allowed', 'This device does not answer that device');
      setTimeout(() => link.close('not-approved'), partingMs);
    } else if (!this.sources.enabled()) {
      answer.error('not_allowed', 'This device does not let your other devices use its models');
    } else if ((this.running.get(peer) ?? 0) >= maxPerDevice) {
      answer.error('busy', 'This device is answering too many model requests at once');
    } else {
      // Counted before anything is awaited, so requests that come together see each other: with
      // four running, the fifth is told 'busy'. The count is taken back however the run ends.
      this.count(peer, 1);
      await this.run(request, body, answer).finally(() => this.count(peer, -1));
    }
  };

  private count(peer: string, change: number) {
    const count = (this.running.get(peer) ?? 0) + change;
    if (count > 0) this.running.set(peer, count);
    else this.running.delete(peer);
    this.sources.onActive([...this.running.values()].reduce((sum, each) => sum + each, 0));
  }

  private async run(request: FetchBody, body: Bytes, answer: AnswerWriter) {
    const { idleMs = 60_000, maxAnswerBytes = 52_428_800 } = this.sources;
    const over = new AbortController();
    answer.signal.addEventListener('abort', () => over.abort());
    // A model may think for as long as the other device waits for it.
    let reader: ReadableStreamDefaultReader<Uint8Array> | undefined;
    // Zero switches the limit off, so a chat sent by POST may stay silent for any time, while a
    // list of models may not.
    const patience = new Patience(request.method === 'GET' ? idleMs : 0, over);
    try {
      const { target, call } = await this.prepare(request, body);
      // The other device may have left while the provider was looked up; then the model isn't
      // called at all.
      if (answer.signal.aborted) return;
      // Whatever made the call fail is replaced by one of two reasons, told apart by whether
      // patience ran out.
      const response = await patience.wait(call(over.signal)).catch(() => {
        if (patience.over) throw new ServeError('timeout', 'The model did not answer in time');
        throw unreachable(target);
      });
      // Only an answer with this header counts as a failed call. Without it, even a 500 of the
      // model is passed on with its status and body.
      if (response.headers.has(proxyErrorHeader)) throw await proxyError(response, target);
      answer.respond({ status: response.status, headers: passedBack(response.headers) });
      reader = response.body?.getReader();
      let bytes = 0;
      for (;;) {
        // Without a body there is no reader, so the value is undefined and the answer ends right
        // after its head.
        const { value } = (await (reader && patience.wait(reader.read()))) ?? {};
        if (!value) break;
        bytes += value.length;
        // Checked before writing: the piece that crosses the limit is not sent, though those
        // before it have been.
        if (bytes > maxAnswerBytes) {
          const message = 'The answer is too large to send to another device';
          throw new ServeError('too_large', message);
        }
        // Awaited, so the model is read no faster than the answer can be written.
        await answer.write(value);
      }
      answer.end();
    } catch (error) {
      // When patience runs out, the read fails with a mere abort, which would hide the cause. An
      // error that already has its own code keeps it.
      const failure =
        patience.over && !(error instanceof ServeError)
          ? new ServeError('timeout', 'The model stopped answering')
          : error;
      const message = (reason: string) => `The model's answer broke off: ${reason}`;
      answerError(answer, failure, { code: 'upstream_failed', message });
    } finally {
      // Runs after success too. After a failure it ends a call that may still be producing, and a
      // body that can't be cancelled any more is of no concern.
      over.abort();
      void reader?.cancel().catch(() => {});
    }
  }

  /** Who is asked, and how; throws when the request is not allowed. */
  private async prepare(request: FetchBody, body: Bytes) {
    // The call is returned as a function, so nothing is asked of the model until `run` supplies
    // its signal. `target` is only for messages.
    const { sources } = this;
    const { kind, id } = request.provider;
    const provider = await sources.provider(kind, id);
    const me = sources.me();
    // Either sign is enough to come here, but `parsePlanChat` demands both. An ordinary model
    // asked at the plan's path is therefore refused and not called.
    const isPlan = request.path === chatgptChatPath || (provider && isChatgptBrain(kind, provider));
    if (isPlan) {
      const { planChat } = sources;
      if (!planChat) {
        const message = 'This device does not run ChatGPT plan brains for your other devices';
        throw new ServeError('not_allowed', message);
      }
      const chat = parsePlanChat(request, provider, me, body);
      const call = (signal: AbortSignal) => planChat(chat, signal);
      return { target: 'the Tembrel helper on this computer', call };
    }
    const { url, method, headers } = buildModelRequest(request, provider, me);
    // A GET goes out without the body that came with it, since `fetch` refuses one there.
    const options = { method, headers, ...(method === 'POST' && { body }) };
    const call = (signal: AbortSignal) => sources.fetch(url, { ...options, signal });
    // Only the host is named in messages, not the path or the query.
    return { target: new URL(url).host, call };
  }
}

/** Ends a call that is silent for too long. The time that the asking device takes is not counted. */
class Patience {
  over = false;
  private readonly ms: number;
  private readonly call: AbortController;

  constructor(ms: number, call: AbortController) {
    this.ms = ms;
    this.call = call;
  }

  /**
   * Each step gets a timer of its own. With 60 seconds, an answer that brings a piece every 50
   * seconds can go on for longer than a minute.
   */
  async wait<Value>(step: Promise<Value>): Promise<Value> {
    const giveUp = () => {
      // Set before the abort, so whoever is woken by it can already tell a timeout from a device
      // that left.
      this.over = true;
      this.call.abort();
    };
    const timer = this.ms > 0 ? setTimeout(giveUp, this.ms) : undefined;
    return abortable(step, this.call.signal).finally(() => clearTimeout(timer));
  }
}

const unreachable = (target: string) =>
  new ServeError('upstream_failed', `This device could not reach ${target}`);

/**
 * Takes the message out of a JSON body shaped like `{ error: { message } }`; with no JSON, or an
 * empty message, it falls back to the general one.
 */
async function proxyError(response: Response, target: string): Promise<ServeError> {
  const answer = await response.json().catch(() => undefined);
  const message: unknown = answer?.error?.message;
  return typeof message === 'string' && message
    ? new ServeError('upstream_failed', message)
    : unreachable(target);
}

/**
 * Copies listed headers only, so cookies and the like stay here, and cuts each value to 2000
 * characters.
 */
function passedBack(headers: Headers): HeaderMap {
  const passed: HeaderMap = {};
  for (const name of passedAnswerHeaders) {
    const value = headers.get(name);
    if (value !== null) passed[name] = value.slice(0, 2000);
  }
  return passed;
}
