import { parseJson } from './json';
import { bodyLines } from './lines';
import { ProviderError } from './providerError';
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
  tool_calls?: {
    index?: unknown;
    id?: string;
    function?: { name?: string; arguments?: string };
  }[];
}

interface ChatChunk {
  error?: string | { message?: string };
  model?: string;
  usage?: { completion_tokens_details?: { reasoning_tokens?: number } | null } | null;
  choices?: { delta?: MessagePart; message?: MessagePart; finish_reason?: string | null }[];
}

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
  /** The numbers come from outside and may be anything, so no list. */
  readonly #calls = new Map<number, ChatToolCall>();
  readonly #splitter = new ThinkSplitter((event) => this.#take(event));
  #thoughtAt: number | undefined;
  #spokeAt: number | undefined;

  constructor(private readonly options: ReadOptions) {}

  add(chunk: ChatChunk): void {
    const { reply } = this;
    if (chunk.error) {
      const said = typeof chunk.error === 'string' ? chunk.error : chunk.error.message;
      throw new ProviderError(said || 'The model stopped with an error');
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
    part.tool_calls?.forEach((piece, position) => {
      const slot = typeof piece.index === 'number' ? piece.index : position;
      const call = this.#calls.get(slot) ?? { id: '', name: '', arguments: '' };
      this.#calls.set(slot, call);
      const isNew = !call.name;
      if (piece.id) call.id = piece.id;
      call.name += piece.function?.name ?? '';
      call.arguments += piece.function?.arguments ?? '';
      if (isNew && call.name) this.#take({ kind: 'tool', name: call.name });
    });
    if (choice.finish_reason) reply.finish = choice.finish_reason;
  }

  get isLongEnough(): boolean {
    const { replyChars } = this.options;
    return !!replyChars && this.#calls.size === 0 && this.reply.text.length > replyChars;
  }

  finish(streamed: boolean): ChatReply {
    this.#splitter.end();
    const { reply } = this;
    reply.toolCalls = [...this.#calls]
      .sort(([a], [b]) => a - b)
      .map(([, call]) => call)
      .filter((call) => call.name);
    reply.text = reply.cut ? cutReply(reply.text, this.options.replyChars) : reply.text.trim();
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

/** The chunk in a line of an event stream, if it carries one. */
const eventChunk = (line: string) =>
  line.startsWith('data:') ? parseJson<ChatChunk>(line.slice(5)) : undefined;

/** Reads an OpenAI-style reply, streamed or whole. `onData` runs whenever something arrived. */
export async function readChatStream(
  response: Response,
  options: ReadOptions = {},
  onData: () => void = () => {},
): Promise<ChatReply> {
  const builder = new ReplyBuilder({ startedAt: Date.now(), ...options });

  if (!response.headers.get('content-type')?.includes('event-stream')) {
    const body = await response.text();
    onData();
    const whole = parseJson<ChatChunk>(body);
    for (const chunk of whole ? [whole] : body.split(/\r?\n/).map(eventChunk))
      if (chunk) builder.add(chunk);
    return builder.finish(false);
  }

  for await (const line of bodyLines(response, onData)) {
    const chunk = eventChunk(line);
    if (chunk) builder.add(chunk);
    if (!builder.isLongEnough) continue;
    builder.reply.cut = true;
    options.stop?.();
    break;
  }
  return builder.finish(true);
}
