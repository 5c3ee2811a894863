import { capitalized, lowerFirst } from '@/core/text';
import type { BreakPlan } from '../types';
import type { NotionAsk, NotionWrite } from './types';

const listWord = '(?:list|to-dos?|todos?|todo list|to-do list|notes?|page|notion)';
const ontoList = `(?:to|on|onto|in|into)\\s+(?:my|the|our)\\s+`;
const makeNote =
  '(?:make|take|leave)\\s+a\\s+note|note\\s+down|note\\s+(?:that|this)|(?:write|jot)\\s+(?:(?:this|that|it)\\s+)?down|save\\s+(?:this|that|an?)\\s+(?:idea|thought|note)';
const inNotion = '(?:in|to|on)\\s+(?:my\\s+)?notion';

const asksForNotion = [
  /\bnotion\b/i,
  new RegExp(
    `\\b(?:add|put|stick|throw|pop)\\b.{1,120}\\b${ontoList}(?:\\S+\\s+){0,2}${listWord}\\b`,
    'i',
  ),
  /\b(?:make|take|leave)\s+(?:a\s+)?note\b/i,
  /\bnote\s+(?:that|this|down|it)\b/i,
  /\b(?:write|jot)\s+(?:(?:that|this|it)\s+)?down\b/i,
  /\bsave\s+(?:this|that|an?)\s+(?:idea|thought|note)\b/i,
];

/** Cheap enough to ask of everything the listener says. */
export const looksLikeNotionAsk = (said: string) => asksForNotion.some((ask) => ask.test(said));

export const notionIntentPrompt = [
  'You read what a radio listener said and decide if they asked to put something in their Notion. Reply with one JSON object only, no prose:',
  '{"action": "add_todo" | "add_note" | "none", "text": string}',
  'add_todo: they ask to add an item to a list, or a task to do. text is just the item: "add oat milk to my list" gives "oat milk", "remind me in Notion to call the plumber" gives "Call the plumber".',
  'add_note: they ask to note, write down or save an idea or a thought. text is the note in their own words, max 200 characters.',
  'none: anything else, including questions about their notes, or asking to change, check off, move or delete anything (that is not possible).',
  'Never add words they did not say. text holds no "add", no "to my list" and no "Notion".',
].join('\n');

const longest = { todo: 300, note: 1000 };

/** What is to be written, without the words that ask for it. */
function cleanNoteText(text: string): string {
  let note = text
    .replace(/\s+/g, ' ')
    .trim()
    .replace(/^[:,\-–\s]+/, '')
    .replace(/^(?:that|to|the following)\s+/i, '');
  for (let i = 0; i < 3; i++) {
    note = note
      .replace(/[\s,.!?;:]+$/, '')
      .replace(
        /,?\s+(?:please|pls|thanks|thank you|for me|for us|real quick|if you can|okay|ok)$/i,
        '',
      )
      .replace(/\s+(?:in|to|on|into)\s+(?:my\s+)?notion$/i, '');
  }
  return note.trim();
}

const wordsOf = (text: string) => new Set(text.toLowerCase().match(/[\p{L}\p{N}]{3,}/gu));

/** A brain's reading of the listener's words, unless it made up what to write. */
export function readNotionIntent(reply: unknown, said: string): NotionAsk | 'none' | undefined {
  if (!reply || typeof reply !== 'object' || Array.isArray(reply)) return undefined;
  const { action, text } = reply as { action?: unknown; text?: unknown };
  if (action === 'none') return 'none';
  const kind = action === 'add_todo' ? 'todo' : action === 'add_note' ? 'note' : undefined;
  if (!kind || typeof text !== 'string') return undefined;

  const clean = cleanNoteText(text);
  if (clean.length < 2 || clean.length > longest[kind]) return undefined;
  const heard = wordsOf(said);
  const words = [...wordsOf(clean)];
  const grounded = words.filter((word) => heard.has(word)).length * 2 >= words.length;
  return grounded ? { kind, text: clean } : undefined;
}

const addToList = new RegExp(
  `\\b(?:add|put|stick|throw|pop)\\s+(.{1,200}?)\\s+${ontoList}(?:notion\\s+)?(?:\\S+\\s+){0,2}?${listWord}\\b`,
  'i',
);
const remindMe = /\bremind\s+me\s+(?:in|on|via|through|with)\s+(?:my\s+)?notion\s+to\s+(.{2,300})/i;
const addInNotion =
  /\b(?:in|on|to)\s+(?:my\s+)?notion[,:]?\s+(?:(?:can you|could you|please)\s+)?(?:add|put|write|note)\s+(?:down\s+)?(.{2,300})/i;
const noteDown = new RegExp(
  `\\b(?:${makeNote})\\b(?:\\s+${inNotion})?(?:\\s+(?:that|of|about)\\b|\\s*[:,\\-–])?\\s*(.+)`,
  'i',
);

/** What to write, read without a brain. */
export function parseNotionAsk(said: string): NotionAsk | undefined {
  const words = said.replace(/[“”]/g, '"').replace(/[‘’]/g, "'").replace(/\s+/g, ' ');
  const ask = (kind: NotionAsk['kind'], text: string, shortest = 2) =>
    text.length >= shortest ? { kind, text } : undefined;

  const list = addToList.exec(words);
  if (list) {
    const isNote = /\bnotes?\b/i.test(list[0]) && !/\b(?:list|to-?dos?)\b/i.test(list[0]);
    const rest = /^\s*[:\-–]\s*(.{2,})/.exec(words.slice(list.index + list[0].length))?.[1];
    const text = rest
      ? capitalized(cleanNoteText(rest))
      : cleanNoteText((list[1] ?? '').replace(/^some\s+/i, ''));
    return ask(isNote ? 'note' : 'todo', text);
  }
  const reminder = remindMe.exec(words)?.[1];
  if (reminder) return ask('todo', capitalized(cleanNoteText(reminder)));
  const item = addInNotion.exec(words)?.[1];
  if (item) return ask('todo', cleanNoteText(item));
  const note = noteDown.exec(words)?.[1];
  return note ? ask('note', capitalized(cleanNoteText(note)), 3) : undefined;
}

/** The fact for a brain about what was, or was not, written. */
export function notionFact({ notion }: Pick<BreakPlan, 'notion'>): string {
  if (!notion) return '';
  const app = notion.from === 'app';
  if (notion.ok) {
    const what = notion.kind === 'todo' ? 'the to-do' : 'the note';
    const who = app
      ? "the listener's AI assistant asked for it"
      : 'the listener asked for it on the call';
    return `NOTION: you just added ${what} "${notion.text}" to the listener's Notion page "${notion.pageTitle || 'Tembrel'}" (${who}). It is done.`;
  }
  const who = app ? "the listener's AI assistant" : 'the listener';
  return `NOTION: ${who} asked to add "${notion.text}" to their Notion, but it did not work: ${notion.problem || 'Notion could not be reached'}. Nothing was added.`;
}

/** What a brain is to say about it. */
export function notionTask({ notion, kind }: Pick<BreakPlan, 'notion' | 'kind'>): string {
  if (!notion) return '';
  const task = notion.ok
    ? `Confirm the Notion note in a few words, once (like "Done, it's in your Notion."). Never read out the rest of their Notion.`
    : 'Say kindly, in one short sentence, that it did not make it into their Notion and why.';
  return notion.from === 'app' && kind !== 'callin'
    ? `Mention that their AI assistant asked you to add something to their Notion, and ${lowerFirst(task)}`
    : task;
}

/** Picks one of the templates and fills in the values. */
export type PickLine = (templates: readonly string[], values: Record<string, string>) => string;

const fromAssistant = [
  'Your assistant asked me to add something to your Notion.',
  'A note came in from your assistant for your Notion.',
];
const notWritten = [
  'I tried to put that in your Notion, but {problem}.',
  'Sorry, that didn’t make it into your Notion: {problem}.',
];
const written = {
  todo: [
    'Done, {text} is on your list in Notion.',
    'Got it. {Text} is in your Notion now.',
    'Added {text} to your Notion. Done.',
  ],
  note: [
    'Done, it’s in your Notion.',
    'Noted. It’s saved in your Notion.',
    'Got it, that’s in your Notion now.',
  ],
};

function short(text: string): string {
  if (text.length <= 60) return text;
  const cut = text.slice(0, 57);
  // A word that ends just at the cut is whole.
  return `${text[57] === ' ' ? cut : cut.replace(/\s+\S*$/, '')}...`;
}

/** What a host says about it where no brain writes the lines. */
export function notionSpokenLine(
  write: NotionWrite,
  pick: PickLine,
  breakKind?: BreakPlan['kind'],
): string {
  const opener =
    write.from === 'app' && breakKind !== 'callin' ? `${pick(fromAssistant, {})} ` : '';
  const line = write.ok
    ? pick(written[write.kind], { text: short(write.text) })
    : pick(notWritten, { problem: write.problem || 'I couldn’t reach it right now' });
  return opener + line;
}

const problems: Record<string, string> = {
  notion_no_page: 'no page is picked for me yet, you can pick one in Settings',
  notion_writes_off: 'adding notes is switched off in Settings',
  notion_disconnected: 'Notion needs to be connected again in Settings',
  notion_not_connected: 'Notion needs to be connected again in Settings',
  notion_not_shared: 'I can’t see that page anymore',
  rate_limited: 'that’s a lot of notes this hour, so try again a bit later',
  not_configured: 'Notion isn’t connected yet, you can connect it in Settings',
};

export const notionProblem = (code?: string) =>
  problems[code ?? ''] ?? 'I couldn’t reach Notion just now';
