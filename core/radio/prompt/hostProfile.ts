/*
 * Puts the hosts into words for the prompt: who they are, how much they say, which catchphrases
 * are still fresh and what must stay unsaid. Numeric settings become phrases through atLevel, and
 * empty ones leave their sentence out. freshCatchphrases returns copies, meant to be made before
 * hostProfile writes the text, since the profile lists whatever catchphrases it is given.
 */
import type { Host, Station } from '@/core/db';
import { clamp, languageName } from '@/core/text';
import { plainWords } from '../parse/plainWords';
import { fitsMoment } from '../plan/moment';
import { paceOf } from '../plan/pacing';
import type { BreakPacket } from '../types';

/**
 * Both word lists need five entries in rising order, because atLevel picks by position.
 */
const levels = ['very low', 'low', 'medium', 'high', 'very high'];
const verbosityPhrases = [
  'one short sentence',
  'one or two short sentences',
  'two short sentences',
  'two or three sentences',
  'up to three sentences',
];

/**
 * Levels run from 1 to 5. Zero and NaN fall back to 3, while others are rounded and clamped: 4.4
 * gives entry 4, 9 gives entry 5 and -2 gives entry 1.
 */
const atLevel = (words: readonly string[], level: number) =>
  words[clamp(Math.round(level) || 3, 1, 5) - 1];

/** How long a line may be, by how much the station's hosts talk. */
export const wordsPerLine = (station: Pick<Station, 'talkLength'>) =>
  ({ short: 28, normal: 40, long: 50 })[paceOf(station)];

/** A host as the prompt presents them. */
export function hostProfile(host: Host, role: 'lead' | 'co-host'): string {
  const { name, personality, style, topics, catchphrases, avoid, language } = host;
  const tagline = host.tagline && `, "${host.tagline}"`;
  return [
    `- ${name} (${role})${tagline}.`,
    personality.trim() && `Who: ${personality.trim()}`,
    style.trim() && `Voice: ${style.trim()}`,
    `Energy ${atLevel(levels, host.energy)}, humor ${atLevel(levels, host.humor)}. Each line: ${atLevel(verbosityPhrases, host.verbosity)}.`,
    topics.length && `Loves talking about: ${topics.join(', ')}.`,
    catchphrases.length &&
      `Catchphrases (at most one per break, only when it fits, worked into a sentence, never in quotes): ${catchphrases.join(' / ')}.`,
    avoid.length && `${name} never talks about: ${avoid.join(', ')}.`,
    language && !language.startsWith('en') && `${name} speaks ${languageName(language)}.`,
  ]
    .filter(Boolean)
    .join(' ');
}

/** The hosts without the catchphrases that were heard lately or don't fit the time of day. */
export function freshCatchphrases(
  hosts: readonly Host[],
  packet: Pick<BreakPacket, 'now' | 'recentBreaks'>,
): Host[] {
  // Both the aired lines and the phrases go through plainWords, so they are compared in the same
  // form.
  const heard = packet.recentBreaks
    .slice(0, 3)
    .flatMap(({ lines }) => lines.map(({ text }) => plainWords(text)))
    .join(' ');
  return hosts.map((host) => ({
    ...host,
    catchphrases: host.catchphrases.filter((phrase) => {
      const words = plainWords(phrase);
      // A phrase with no words left is dropped; an empty string would otherwise count as heard,
      // being part of every text.
      return words && !heard.includes(words) && fitsMoment(phrase, packet);
    }),
  }));
}

/**
 * Topics are trimmed before the Set, so "diets" and "diets " become one; the listener's topics
 * come first. Case still makes a difference.
 */
export const neverMentionList = (
  hosts: readonly Pick<Host, 'avoid'>[],
  { listener }: Pick<BreakPacket, 'listener'>,
): string[] => [
  ...new Set(
    [...listener.avoid, ...hosts.flatMap(({ avoid }) => avoid)]
      .map((topic) => topic.trim())
      .filter(Boolean),
  ),
];
