/*
 * Turns a description into the fields of a host. A base is made from the closest preset first;
 * without a usable brain that base is the result, otherwise the brain is asked for JSON and its
 * reply is read over the base. The reply goes through parseJsonLoose, and through looseJsonFields
 * when that gives no object with a name. Nothing is stored here, so the caller decides what
 * becomes of the fields.
 */
import {
  askBrain,
  isObject,
  isRealBrain,
  isScripted,
  parseJsonLoose,
  resolveBrain,
} from '@/core/brains';
import { type Brain, type Host, listBrains } from '@/core/db';
import { capitalized } from '@/core/text';
import { closestPreset, type HostPreset } from './hostPresets';

export interface HostDesign {
  /**
   * False when the fields come from the preset and the description alone.
   */
  usedAi: boolean;
  fields: Omit<HostPreset['host'], 'avatar'> & Pick<Host, 'avoid'> & { emoji?: string };
}

type Fields = HostDesign['fields'];

/** A host made without a brain: the closest preset, with what the description says itself. */
export function pickPreset(description: string): Fields {
  const { avatar, ...host } = closestPreset(description);
  // Takes a single word of 2 to 21 characters, in any case: "Funny host called jazz" gives `jazz`,
  // which becomes "Jazz".
  const named = /\b(?:named|called|name is)\s+([a-z][\w'-]{1,20})/i.exec(description)?.[1];
  const words = description.trim();
  // A description of more than 30 characters becomes the personality itself, cut to 400. A shorter
  // one, such as "Someone", says too little and keeps the preset's.
  return {
    ...host,
    name: named ? capitalized(named) : host.name,
    personality: words.length > 30 ? words.slice(0, 400) : host.personality,
    avoid: [],
    emoji: avatar.value,
  };
}

/** The host's own brain, or the first that can write. */
export async function designerBrain(brainId: string | null): Promise<Brain | undefined> {
  const own = await resolveBrain(brainId);
  // Undefined when no listed brain qualifies, which designHost answers with the preset.
  return isRealBrain(own) ? own : (await listBrains()).find(isRealBrain);
}

const designPrompt = `You design radio host characters for a personal AI radio app.
Given a description, reply with one JSON object only:
{"name": a short first name, "tagline": at most 6 words, "personality": 1-2 sentences about who they are, "style": 1 sentence about how they talk on air, "energy": 1-5, "humor": 1-5, "verbosity": 1-5, "catchphrases": [0-2 short phrases], "topics": [2-4 things they love to talk about], "avoid": [topics they never touch], "emoji": one emoji for their avatar}
Keep it warm, specific and safe for all audiences. No markdown.`;

/** The fields of a reply that is nearly JSON. */
function looseJsonFields(text: string): Record<string, unknown> {
  const texts = (list: string) =>
    [...list.matchAll(/"((?:[^"\\]|\\.)*)"/g)].map(([, entry = '']) => entry.replace(/\\"/g, '"'));
  // Tries a quoted string, a flat list, a number and then a bare word. Keys must be quoted, so
  // `{name: Max}` yields nothing, and a string cut off at the end of the reply leaves its field
  // out.
  const field =
    /"(\w+)"\s*:\s*(?:("(?:[^"\\]|\\.)*")|(\[[^[\]]*\])|(-?\d+(?:\.\d+)?)|([^\s",}\]]+))/g;
  // The groups are tested as raw text, so `""` and `0` still count as found. If a key occurs
  // twice, the last one wins.
  return Object.fromEntries(
    [...text.matchAll(field)].map(([, key, quoted, list, number, token]) => [
      key,
      quoted ? texts(quoted)[0] : list ? texts(list) : number ? Number(number) : token,
    ]),
  );
}

const graphemes = new Intl.Segmenter();

function firstEmoji(value: unknown): string | undefined {
  if (typeof value !== 'string') return undefined;
  return [...graphemes.segment(value)]
    .map(({ segment }) => segment)
    .find((character) => /\p{Extended_Pictographic}/u.test(character));
}

function readFields(reply: Record<string, unknown>, base: Fields): Fields {
  const text = (key: 'name' | 'tagline' | 'personality' | 'style', longest: number) => {
    const value = reply[key];
    // The cut comes before the trim, and a text that is blank after both falls back to the base.
    return (typeof value === 'string' && value.slice(0, longest).trim()) || base[key];
  };
  const level = (key: 'energy' | 'humor' | 'verbosity') => {
    // Rounding comes before the range check: 2.4 becomes 2. A 9 is not lowered to 5 but replaced
    // by the base's level, as is a missing value, whose NaN fails both comparisons.
    const value = Math.round(Number(reply[key]));
    return value >= 1 && value <= 5 ? value : base[key];
  };
  const list = (key: 'catchphrases' | 'topics' | 'avoid', atMost: number) => {
    const value = reply[key];
    // Unlike the texts and levels, lists do not fall back to the base: a missing one becomes
    // empty. A string is split at commas, so "jazz, puns, , rain" gives three entries.
    const entries = Array.isArray(value)
      ? value
      : typeof value === 'string'
        ? value.split(',')
        : [];
    return entries
      .map((entry) => String(entry).trim())
      .filter(Boolean)
      .slice(0, atMost);
  };
  return {
    name: text('name', 24),
    tagline: text('tagline', 60),
    personality: text('personality', 500),
    style: text('style', 300),
    energy: level('energy'),
    humor: level('humor'),
    verbosity: level('verbosity'),
    catchphrases: list('catchphrases', 3),
    topics: list('topics', 5),
    avoid: list('avoid', 5),
    emoji: firstEmoji(reply.emoji) ?? base.emoji,
  };
}

/** Turns the listener's words into a host, with a brain when there is one. */
export async function designHost(
  description: string,
  brain?: Brain,
  signal?: AbortSignal,
): Promise<HostDesign> {
  const base = pickPreset(description);
  if (!brain || isScripted(brain)) return { usedAi: false, fields: base };

  // Failures, timeouts and aborts are not caught here, so they reach the caller instead of turning
  // quietly into a preset.
  const reply = await askBrain(
    brain,
    {
      system: designPrompt,
      messages: [{ role: 'user', content: description }],
      json: true,
      maxTokens: 500,
    },
    { signal, timeoutMs: 60_000 },
  );
  const parsed = parseJsonLoose(reply);
  const fields = isObject(parsed) && 'name' in parsed ? parsed : looseJsonFields(reply);
  // One readable field is enough to go on, as readFields fills in for the others.
  if (!Object.keys(fields).length) {
    throw new Error('The brain did not return a host. Try again, or pick a personality above.');
  }
  return { usedAi: true, fields: readFields(fields, base) };
}
