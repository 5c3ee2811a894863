/*
 * Plays a model server whose answers are set beforehand. A chat request in either form is brought
 * into one common shape and recorded, then a script is picked for it, and what the script gives is
 * written back in the form of the request, whole or as a stream of events. The scripts, the
 * recorded requests and the text heard in recordings live in one closure per server, so a change
 * made between two requests counts from the next one on.
 */
import { type Answer, type Call, type Peer, type Reply, type Routes, startPeer } from './peer';
import { wav } from './songs';

export interface ToolCall {
  name: string;
  /**
   * Kept as an object. OpenAI's form sends it as JSON text, Anthropic's as an object unless it is
   * streamed.
   */
  arguments: Record<string, unknown>;
}

/** What a model writes back. A plain text is the short form of `{ text }`. */
export interface Written {
  text?: string;
  toolCalls?: ToolCall[];
  reasoning?: string;
}

interface Message {
  role: string;
  /**
   * A string, or a list of parts of which only the text is read.
   */
  content: unknown;
  [more: string]: unknown;
}

/** A chat as a model gets it, whichever form it came in. */
export interface ChatAsked {
  model: string;
  messages: Message[];
  /** The system's words, wherever the form keeps them. */
  system: string;
  /** The words of the last message. */
  last: string;
  /**
   * Names only, whichever form the tools were described in.
   */
  tools: string[];
  body: Record<string, unknown>;
  call: Call;
}

/**
 * A function sees the chat before it answers, and may return a whole reply, such as an error
 * status, which is sent as it is.
 */
export type Script = string | Written | ((chat: ChatAsked) => string | Written | Reply);

export interface ModelServer extends Peer {
  /** Chats received so far. */
  chats: ChatAsked[];
  /** Lines it was asked to speak. */
  spoken: { text: string; voice: string; model: string; speed: number }[];
  /** Answers to give one after the other; after the last one, `usually` answers. */
  next(...answers: Script[]): void;
  usually(answer: Script): void;
  /** What it makes of the recordings it hears. */
  hears(text: string): void;
}

/**
 * Every field of `Written` is optional, so only the keys of a reply can tell the two apart. A
 * reply with nothing but headers would count as written text.
 */
const isReply = (written: Written | Reply): written is Reply =>
  'status' in written || 'json' in written || 'body' in written || 'stream' in written;

/**
 * Parts without text, such as images, add nothing; content that is null or missing gives an empty
 * string.
 */
function plain(content: unknown): string {
  if (typeof content === 'string') return content;
  if (!Array.isArray(content)) return '';
  return content.map((part: { text?: unknown }) => String(part.text ?? '')).join('');
}

function asked(call: Call): ChatAsked {
  const body = (call.json ?? {}) as Record<string, unknown>;
  const messages = (body.messages ?? []) as Message[];
  // Here the system's words are messages among the others; Anthropic's form has them in
  // `body.system`. Both are joined below, and the trim removes the empty line left by the one that
  // is missing.
  const systems = messages.filter(({ role }) => role === 'system' || role === 'developer');
  const tools = (body.tools ?? []) as { name?: string; function?: { name: string } }[];
  return {
    model: String(body.model),
    messages,
    system: [body.system, ...systems.map(({ content }) => content)].map(plain).join('\n').trim(),
    last: plain(messages.at(-1)?.content),
    tools: tools.map((tool) => tool.function?.name ?? tool.name ?? ''),
    body,
    call,
  };
}

/** The pieces a text arrives in when it is streamed. */
const pieces = (text = ''): string[] => text.match(/\S+\s*|\s+/g) ?? [];

/** Only Anthropic's events have a type, which names them too. */
type EventData = string | { type?: string; [more: string]: unknown };

/**
 * The empty line after the data ends an event. Strings go out as they are, which `[DONE]` needs:
 * as JSON it would get quotes.
 */
async function* events(list: Iterable<EventData>) {
  for (const data of list) {
    if (typeof data === 'string') yield `data: ${data}\n\n`;
    else yield `${data.type ? `event: ${data.type}\n` : ''}data: ${JSON.stringify(data)}\n\n`;
    // Separate writes, so that readers meet answers in parts.
    await new Promise((resolve) => setImmediate(resolve));
  }
}

const eventStream = (list: Iterable<EventData>): Reply => ({
  headers: { 'Content-Type': 'text/event-stream' },
  stream: events(list),
});

const usage = { prompt_tokens: 100, completion_tokens: 20, total_tokens: 120 };

function openAiReply({ text, toolCalls = [], reasoning }: Written, chat: ChatAsked): Reply {
  const about = { id: 'chat-1', model: chat.model, created: 0 };
  // The number of messages is part of the id, so calls of later turns differ as the chat grows:
  // the second call in answer to three messages is `call-3-1`.
  const calls = toolCalls.map((call, index) => ({
    index,
    id: `call-${chat.messages.length}-${index}`,
    type: 'function',
    function: { name: call.name, arguments: JSON.stringify(call.arguments) },
  }));
  const finish = calls.length ? 'tool_calls' : 'stop';
  if (!chat.body.stream) {
    const message = {
      role: 'assistant',
      content: text ?? null,
      ...(reasoning ? { reasoning_content: reasoning } : {}),
      ...(calls.length ? { tool_calls: calls } : {}),
    };
    const choices = [{ index: 0, message, finish_reason: finish }];
    return { json: { ...about, object: 'chat.completion', choices, usage } };
  }
  // The reason to finish stays null until the last chunk.
  const chunk = (delta: unknown, finish_reason: string | null = null) => ({
    ...about,
    object: 'chat.completion.chunk',
    choices: [{ index: 0, delta, finish_reason }],
  });
  // Each tool call takes two chunks: the first has its id and name with empty arguments, the
  // second has the arguments. The shared index tells a reader that they belong together. The usage
  // comes with the finishing chunk.
  return eventStream([
    chunk({ role: 'assistant', content: '' }),
    ...pieces(reasoning).map((part) => chunk({ reasoning_content: part })),
    ...pieces(text).map((part) => chunk({ content: part })),
    ...calls.flatMap(({ function: { name, arguments: args }, ...call }) => [
      chunk({ tool_calls: [{ ...call, function: { name, arguments: '' } }] }),
      chunk({ tool_calls: [{ index: call.index, function: { arguments: args } }] }),
    ]),
    { ...chunk({}, finish), usage },
    '[DONE]',
  ]);
}

/**
 * Thinking, text and tool calls become blocks in this order, and a block's place in the list is
 * its index in the stream. The whole answer and the streamed one are made from the same blocks.
 */
function anthropicReply({ text, toolCalls = [], reasoning }: Written, chat: ChatAsked): Reply {
  const content = [
    ...(reasoning ? [{ type: 'thinking', thinking: reasoning }] : []),
    ...(text ? [{ type: 'text', text }] : []),
    ...toolCalls.map((call, at) => ({
      type: 'tool_use',
      id: `tool-${chat.messages.length}-${at}`,
      name: call.name,
      input: call.arguments,
    })),
  ];
  const stop_reason = toolCalls.length ? 'tool_use' : 'end_turn';
  const tokens = { input_tokens: 100, output_tokens: 20 };
  const message = { id: 'msg-1', type: 'message', role: 'assistant', model: chat.model };
  if (!chat.body.stream) return { json: { ...message, content, stop_reason, usage: tokens } };
  // A block starts empty and is filled by its deltas. Readers append these to what the start held,
  // so text given there would appear twice.
  const blocks = content.flatMap((block, index) => {
    const delta = (fields: object) => ({ type: 'content_block_delta', index, delta: fields });
    const start = (content_block: object) => ({
      type: 'content_block_start',
      index,
      content_block,
    });
    const stop = { type: 'content_block_stop', index };
    if ('text' in block) {
      const parts = pieces(block.text).map((part) => delta({ type: 'text_delta', text: part }));
      return [start({ type: 'text', text: '' }), ...parts, stop];
    }
    if ('thinking' in block) {
      const thinking = delta({ type: 'thinking_delta', thinking: block.thinking });
      return [start({ type: 'thinking', thinking: '' }), thinking, stop];
    }
    // A streamed input arrives as JSON text, to be parsed once the block stops; the start holds an
    // empty object in its place.
    const partial_json = JSON.stringify(block.input);
    return [
      start({ ...block, input: {} }),
      delta({ type: 'input_json_delta', partial_json }),
      stop,
    ];
  });
  return eventStream([
    { type: 'message_start', message: { ...message, content: [], usage: tokens } },
    ...blocks,
    { type: 'message_delta', delta: { stop_reason }, usage: tokens },
    { type: 'message_stop' },
  ]);
}

/** Every voice hums at its own pitch, so that a recording tells who speaks. */
export function voiceHz(voice: string): number {
  // Gives one of 20 pitches from 150 to 625 Hz. The letters of `am_adam` add up to 704, which
  // leaves 4 after division by 20: 150 + 4 * 25 = 250 Hz.
  return 150 + ([...voice].reduce((sum, letter) => sum + letter.charCodeAt(0), 0) % 20) * 25;
}

/** How long a voice takes for a text. */
const speechSeconds = (text: string, speed = 1): number =>
  Math.max(0.3, (text.split(/\s+/).filter(Boolean).length * 0.33) / speed);

/**
 * A model server as listeners run it at home: chat, speech, transcription and the model list in
 * OpenAI's form under /v1, and chat in Anthropic's form at /v1/messages.
 */
export async function startModelServer(options: { port?: number } = {}): Promise<ModelServer> {
  // The server hands out these same arrays, so whoever holds them sees new requests arrive.
  const chats: ChatAsked[] = [];
  const spoken: ModelServer['spoken'] = [];
  const queue: Script[] = [];
  let usual: Script = 'The bench has nothing to say.';
  let heard = 'Play something quiet';

  const chat =
    (reply: (written: Written, chat: ChatAsked) => Reply): Answer =>
    (call) => {
      const request = asked(call);
      // Recorded before the script runs, so a script that counts the chats finds its own among
      // them.
      chats.push(request);
      // Only an empty queue falls back to the usual answer: an empty string in the queue is still
      // given as an answer.
      const script = queue.shift() ?? usual;
      const written = typeof script === 'function' ? script(request) : script;
      if (typeof written === 'string') return reply({ text: written }, request);
      return isReply(written) ? written : reply(written, request);
    };

  const routes: Routes = {
    'POST /v1/chat/completions': chat(openAiReply),
    'POST /v1/messages': chat(anthropicReply),
    'GET /v1/models': () => ({
      json: { object: 'list', data: ['bench-small', 'bench-large'].map((id) => ({ id })) },
    }),
    'GET /v1/audio/voices': () => ({ json: { voices: ['af_heart', 'am_adam'] } }),
    'POST /v1/audio/speech': ({ json }) => {
      const { input = '', voice = '', model = '', speed = 1 } = json as Record<string, never>;
      spoken.push({ text: input, voice, model, speed });
      // The length follows the words: ten of them take 3.3 seconds, or 1.65 at speed 2, and no
      // line is shorter than 0.3.
      const tone = { hz: voiceHz(voice), seconds: speechSeconds(input, speed) };
      return { headers: { 'Content-Type': 'audio/wav' }, body: wav(tone) };
    },
    'POST /v1/audio/transcriptions': () => ({ json: { text: heard } }),
  };
  const peer = await startPeer(routes, { port: options.port, cors: true });
  // Adds to the peer itself instead of copying it. The setters must be functions, since the routes
  // read `usual` and `heard` afresh from the closure with each request.
  return Object.assign(peer, {
    chats,
    spoken,
    next: (...answers: Script[]) => void queue.push(...answers),
    usually: (answer: Script) => {
      usual = answer;
    },
    hears: (text: string) => {
      heard = text;
    },
  });
}
