/*
 * Puts into words what became of a request to hear only some of the music, and what a brain should
 * know while such a focus lasts. One outcome feeds two texts: the line a host can say as it is,
 * and a prompt that states the facts and mostly quotes that line as its example, so a change to
 * the line also changes the prompt. Apart from that, the standing focus gets a fact for each
 * break, which allows a mention only when the recent breaks make one due.
 */
import { focusWords } from '@/core/music';
import { songOnOfflineDeviceText } from '@/core/player';
import { andList, capitalized, countNoun, normalizeText } from '@/core/text';
import type { FocusOutcome } from '../outcomes/types';
import type { BreakPacket } from '../types';

/** What else was asked for in the same breath. */
const withoutLine = (missing: readonly string[] = [], place: string) =>
  missing.length
    ? `${capitalized(andList(missing))} ${missing.length > 1 ? "aren't" : "isn't"} ${place}.`
    : '';

/** What a host says about a request to play only some of the music. */
export function focusLine(outcome: FocusOutcome): string {
  // A request from the app is answered outside the show, so the lines must not lean on what is on
  // air or on a spoken yes.
  const app = outcome.from === 'app';
  switch (outcome.did) {
    case 'set': {
      const { added, focus, missing, later } = outcome;
      // Used only for a new focus that a listener asked for on air; an addition or an app request
      // goes without it.
      const start = later
        ? ' It starts when the station is on air.'
        : ' It starts after this song.';
      // An addition names both what is new and the whole focus that results, while a fresh focus
      // names just its picks.
      const set = added
        ? `Added ${focusWords(outcome)}: now it's only ${focusWords(focus)}, on repeat until you say otherwise.`
        : `${andList(focus.picks.map(({ name }) => name))} it is, on repeat until you say otherwise.${app ? '' : start}`;
      // With nothing missing the second part is empty, and the trim takes away the space left
      // before it.
      return `${set} ${withoutLine(missing, 'on this station')}`.trim();
    }
    case 'cleared':
      return "Back to the whole station: everything's in the mix again.";
    case 'everything':
      return "The whole station is already playing, everything's in the mix.";
    case 'offered': {
      // The number of picks sets all three words together: one pick gives "isn't", "it's" and
      // "it", two give "aren't", "they're" and "them".
      const [isNot, its, it] =
        outcome.picks.length > 1 ? ["aren't", "they're", 'them'] : ["isn't", "it's", 'it'];
      const line = `${capitalized(focusWords(outcome))} ${isNot} on this station, but ${its} in your library. ${
        app
          ? `Say yes on a call or in Message the hosts and I'll play ${it} from your whole library.`
          : `Want me to play ${it} from your whole library?`
      }`;
      // What is found nowhere comes first here, so that the offer, which waits for a yes, is the
      // last thing heard.
      return `${withoutLine(outcome.missing, 'in your music')} ${line}`.trim();
    }
    case 'accepted':
      return `You got it: ${focusWords(outcome)} from your whole library, on repeat until you say otherwise.`;
    case 'declined':
      return 'No problem, the station plays on as it is.';
    case 'missing':
      return `I looked for ${outcome.hint === 'album' ? 'the album ' : ''}${outcome.query}, but it is not in your music, sorry.`;
    case 'offline':
      return songOnOfflineDeviceText(outcome.device);
  }
}

/** The fact that tells a brain about it. */
export function focusPrompt(outcome: FocusOutcome): string {
  const who = outcome.from === 'app' ? "the listener's AI assistant" : 'the listener';
  // Built for the same outcome, so the example agrees with the facts around it, down to the
  // missing picks.
  const line = focusLine(outcome);
  const example = `Say it in a few words, like: "${line}"`;
  switch (outcome.did) {
    case 'set':
      return `PLAYING ONLY, just set because ${who} asked: ${focusWords(outcome.focus)}${
        outcome.focus.scope === 'library' ? ', from their whole library' : ''
      } (${countNoun(outcome.count, 'song')}). It starts ${outcome.later ? 'once the station is on air' : 'after the song on now'} and repeats until they ask for everything again. ${example}`;
    case 'cleared':
      return `EVERYTHING AGAIN: ${who} asked for the whole station again, so it plays all its songs again (it was only ${focusWords(outcome.was)}). ${example}`;
    case 'everything':
      return `EVERYTHING: ${who} asked for everything, and the station already plays all its songs. Nothing changed. ${example}`;
    case 'offered':
      return `NOT ON THIS STATION: ${who} asked for ${focusWords(outcome)}, which this station does not have, but their whole music library has it (${countNoun(outcome.count, 'song')}). Nothing changed yet. Say so and offer to play it from their whole library; their yes turns it on. ${example}`;
    case 'accepted':
      return `PLAYING ONLY, the listener said yes: ${focusWords(outcome)} from their whole music library, on repeat until they ask for everything again. ${example}`;
    case 'declined':
      return `NO THANKS: the listener does not want ${focusWords(outcome)} from their whole library. Nothing changed. ${example}`;
    case 'missing':
      // No sample line is quoted here; the brain gets the query and words the apology itself.
      return `NOT FOUND: ${who} asked for ${outcome.hint === 'album' ? 'the album ' : ''}"${outcome.query}", which is NOT in their music library, so it cannot play. Say so kindly; they can add it to their library.`;
    case 'offline':
      return `ONLY ON AN OFFLINE DEVICE: "${outcome.query}" is only on ${outcome.device}, another of their devices, which is offline right now, so it cannot play. Say so plainly, like: "${line}"`;
  }
}

/** New since the last break, or not named by the hosts for three breaks. */
function focusMentionDue({
  focus,
  recentBreaks,
}: Pick<BreakPacket, 'focus' | 'recentBreaks'>): boolean {
  if (!focus) return false;
  // The first of the recent breaks is taken as the latest. Without any break the comparison is
  // with 0, so a new focus is due at once.
  if (focus.at > (recentBreaks[0]?.at ?? 0)) return true;
  const said = recentBreaks
    .slice(0, 3)
    .flatMap(({ lines }) => lines.map(({ text }) => normalizeText(text)))
    .join(' ');
  // One name heard is enough to hold the mention back, even when the focus has several.
  return !focus.names.some((name) => {
    const key = normalizeText(name);
    // The spaces around both sides make only whole words match: "queen" is not found in "queens".
    // A name that normalizes to nothing never counts as said, as an empty key would otherwise
    // match any text.
    return key && ` ${said} `.includes(` ${key} `);
  });
}

/** The standing focus of the station, for every break's prompt. */
export function focusFact(packet: Pick<BreakPacket, 'focus' | 'recentBreaks'>): string {
  const { focus } = packet;
  if (!focus) return '';
  // The focus itself is stated either way, so the brain knows why the music repeats even when it
  // should keep quiet about it.
  const mention = focusMentionDue(packet)
    ? 'You may mention it once, briefly and naturally (for example that it stays that way until they ask for everything).'
    : 'No need to bring it up in this break.';
  return `PLAYING ONLY ${focus.words}${
    focus.scope === 'library' ? ', from their whole music library' : ''
  }: the listener asked for it, and it keeps playing on repeat until they ask for everything again. ${mention}`;
}
