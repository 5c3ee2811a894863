import { parseJson } from '@/core/text';
import { bodyLines } from './lines';
import { messageIn, oddAnswerText, ProviderError } from './providerError';
import { cutReply } from './replyLength';
import { type ReplyActivity, ThinkSplitter } from './thinkTags';

export interface ChatToolCall {
  id: string;
  name: string;
  /** JSON text, as the model wrote it. */
  arguments: string;
}

export interface ChatReply {
  text: string;
  reasoning: string;
  reasoningTokens: number;
  toolCalls: ChatToolCall[];
  model?: string;
  finish?: string;
  /** Stopped because it was long enough. */
  cut?: true;
  thoughtMs?: number;
}

interface MessagePart {
  content?: unknown;
  reasoning?: unknown;
  reasoning_content?: unknown;
  tool_calls?: ToolPiece[];
}

interface ToolPiece {
  index?: unknown;
  id?: string;
  function?: { name?: string; arguments?: string };
}

interface ChatChunk {
  error?: unknown;
  model?: string;
  usage?: { completion_tokens_details?: { reasoning_tokens?: number } | null } | null;
  choices?: { delta?: MessagePart; message?: MessagePart; finish_reason?: string | null }[];
}

/** What may still come after the answer's end: how many tokens it took. */
const lingerMs = 500;

export interface ReadOptions {
  startedAt?: number;
  onActivity?: (event: ReplyActivity) => void;
  /** The text is long enough at this many characters. */
  replyChars?: number;
  /** Ends the request when the text is long enough. */
  stop?: () => void;
}

/** Gathers a reply chunk by chunk and notes when the model thought and when it spoke. */
class ReplyBuilder {
  readonly reply: ChatReply = { text: '', reasoning: '', reasoningTokens: 0, toolCalls: [] };
  readonly #calls: { slot: number; call: ChatToolCall }[] = [];
  readonly #splitter = new ThinkSplitter((event) => this.#take(event));
  #thoughtAt: number | undefined;
  #spokeAt: number | undefined;

  constructor(private readonly options: ReadOptions) {}

  add(chunk: ChatChunk): void {
    const { reply } = this;
    if (chunk.error) {
      throw new ProviderError(messageIn(chunk.error) || 'The model stopped with an error');
    }
    if (chunk.model) reply.model = chunk.model;
    const tokens = chunk.usage?.completion_tokens_details?.reasoning_tokens ?? 0;
    reply.reasoningTokens = Math.max(reply.reasoningTokens, tokens);
    const choice = chunk.choices?.[0];
    if (!choice) return;
    const part = choice.delta ?? choice.message ?? {};
    const reasoning = part.reasoning ?? part.reasoning_content;
    if (typeof reasoning === 'string' && reasoning)
      this.#take({ kind: 'reasoning', text: reasoning });
    if (typeof part.content === 'string') this.#splitter.push(part.content);
    const pieces = Array.isArray(part.tool_calls) ? part.tool_calls : [];
    pieces.forEach((piece, position) => {
      const call = this.#callOf(piece, position);
      const isNew = !call.name;
      if (piece.id) call.id = piece.id;
      call.name += piece.function?.name ?? '';
      call.arguments += piece.function?.arguments ?? '';
      if (isNew && call.name) this.#take({ kind: 'tool', name: call.name });
    });
    if (choice.finish_reason) reply.finish = choice.finish_reason;
  }

  /** Some servers give all calls of a reply one number; then their ids tell them apart. */
  #callOf({ index, id, function: named }: ToolPiece, position: number): ChatToolCall {
    const slot = typeof index === 'number' ? index : position;
    const last = this.#calls.findLast((known) => known.slot === slot)?.call;
    const isAnother = last?.id && id && id !== last.id && named?.name;
    if (last && !isAnother) return last;
    const call = { id: '', name: '', arguments: '' };
    this.#calls.push({ slot, call });
    return call;
  }

  get isLongEnough(): boolean {
    const { replyChars } = this.options;
    return !!replyChars && !this.#calls.length && this.reply.text.length > replyChars;
  }

  finish(streamed: boolean): ChatReply {
    this.#splitter.end();
    const { reply } = this;
    reply.toolCalls = [...this.#calls]
      .sort((a, b) => a.slot - b.slot)
      .map(({ call }) => call)
      .filter((call) => call.name);
    const { replyChars } = this.options;
    reply.text = reply.text.trim();
    if (this.isLongEnough) reply.text = cutReply(reply.text, replyChars);
    // Only a plain text has a limit here; half an object is read by those who asked for it.
    else if (replyChars && reply.finish === 'length') reply.text = cutReply(reply.text);
    reply.reasoning = reply.reasoning.trim();
    const since = this.#thoughtAt ?? (reply.reasoningTokens ? this.options.startedAt : undefined);
    if (streamed && since !== undefined)
      reply.thoughtMs = Math.max(0, (this.#spokeAt ?? Date.now()) - since);
    return reply;
  }

  #take(event: ReplyActivity): void {
    const { reply } = this;
    if (event.kind === 'reasoning') {
      reply.reasoning += event.text;
      this.#thoughtAt ??= Date.now();
    } else if (event.kind === 'text' && event.reset) {
      reply.text = '';
      // What seemed to be the answer was the model thinking.
      this.#thoughtAt ??= this.#spokeAt;
      this.#spokeAt = undefined;
    } else {
      if (event.kind === 'text') reply.text += event.text;
      if (event.kind === 'tool' || event.text.trim()) this.#spokeAt ??= Date.now();
    }
    this.options.onActivity?.(event);
  }
}

const isChunk = (value: unknown): value is ChatChunk => typeof value === 'object' && !!value;

/** Reads an OpenAI-style reply, streamed or whole. `onData` runs whenever something arrived. */
export async function readChatStream(
  response: Response,
  options: ReadOptions = {},
  onData: () => void = () => {},
): Promise<ChatReply> {
  const builder = new ReplyBuilder({ startedAt: Date.now(), ...options });
  const others: string[] = [];
  let streamed = false;
  // Servers may keep the connection open after the last word.
  const patience = () => (builder.reply.finish ? lingerMs : undefined);
  for await (const line of bodyLines(response, onData, patience)) {
    if (!line.startsWith('data:')) {
      // A colon begins what only keeps the connection alive.
      if (!line.startsWith(':')) others.push(line);
      continue;
    }
    streamed = true;
    const data = line.slice(5).trim();
    if (data === '[DONE]') break;
    const chunk = parseJson(data);
    if (isChunk(chunk)) builder.add(chunk);
    if (!builder.isLongEnough) continue;
    builder.reply.cut = true;
    options.stop?.();
    break;
  }
  if (!streamed) builder.add(wholeReply(others.join('\n'), response.status));
  return builder.finish(streamed);
}

function wholeReply(body: string, status: number): ChatChunk {
  if (!body.trim()) return {};
  const whole = parseJson(body);
  const [first]: unknown[] = Array.isArray(whole) ? whole : [whole];
  if (isChunk(first) && (first.error || Array.isArray(first.choices))) return first;
  throw new ProviderError(messageIn(first) ?? oddAnswerText(status, body), status);
}
