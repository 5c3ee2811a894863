import { isQuestionNotRequest, wordRegex } from '@/core/text';
import {
  addingWords,
  afterFocus,
  albumWords,
  artistWords,
  beforeFocus,
  findVerb,
  focusVerbs,
  isVagueRequest,
  namesWhatNot,
  onlyWords,
} from './requestWords';
import { plainWish, songText, trimmer } from './songText';

export interface FocusAsk {
  kind: 'ask';
  /** What was named, and the forms it may have in the library. */
  query: string;
  names: string[];
  /** The same as it was said. */
  text: string;
  hint?: 'album' | 'artist';
  /** Nothing else is to play. */
  only: boolean;
  /** Without "play" the words may be about anything: "only me and my dog here". */
  plainly: boolean;
  /** It joins what plays only now. */
  add: boolean;
}

/** A request for some artists or albums, or back to the whole station. */
export type PlayRequest = { kind: 'clear' } | FocusAsk;

const verbs = wordRegex(focusVerbs, 'g');
const only = wordRegex(onlyWords);
const adding = wordRegex(addingWords);
/** "Only play Dusk", not "only if you like". */
const beginsWithOnly =
  /^(?:(?:hey|ok|okay|so|now|please|(?:can|could|would) you)[\s,]+)*(?:only|nothing but|exclusively)(?!\s+(?:if|when|because|for|an?|one|once|you|i|we|it|that|this|then|now)(?![\p{L}\p{N}]))(?![\p{L}\p{N}])/iu;
const trim = trimmer(beforeFocus, afterFocus);
const preposition = /^(?:by|from|on) /;
const leadingLabel = /^(?:the )?(?:album|record|lp|artist|band|singer)(?: called| named)? /;
const trailingLabel = / (?:album|record|lp)$/;
const refuses = /^\W*(?:please\s+)?(?:don't|dont|do not|never|stop|no more)(?!\p{L})/iu;
const song =
  /^(?!(?:the )?(?:album|record|lp|artist|band|singer) ).*(?<!\S)(?:song|track|tune)(?!\S)/;
const ofAlbum = /. (?:from|off|on) (?:\w+ )?(?:album|record|lp) /;

/** A name without the words that say what it names: "the album Coast". */
const withoutLabel = (named: string): string =>
  named.replace(leadingLabel, '').replace(trailingLabel, '').replace(preposition, '');

/** The forms that a name may have in the library. */
export function namesFor(said: string): string[] {
  const named = songText(trim(said)).replace(preposition, '');
  return [withoutLabel(named), named, songText(said)];
}

export function parsePlayRequest(words: string, intent = false): PlayRequest | undefined {
  const text = plainWish(words);
  if (asksForEverything(text)) return { kind: 'clear' };
  const asked = findVerb(text, verbs);
  if (!asked && refuses.test(text)) return undefined;
  const saysOnly = beginsWithOnly.test(text) || (!!asked && only.test(text));
  if (!asked && !saysOnly && !intent) return undefined;

  const start = asked ?? (saysOnly ? only.exec(text) : null);
  const behind = start ? text.slice(start.index + start[0].length) : text;
  // There are bands called so; anybody else is the one who is not to play.
  const whole = songText(behind);
  if (namesWhatNot(whole)) {
    return {
      kind: 'ask',
      query: whole,
      names: [whole],
      text: behind,
      only: false,
      plainly: true,
      add: false,
    };
  }
  const named = songText(trim(behind)).replace(preposition, '');
  // "That song by Dusk", "Low Tide from the album Coast": no reason to play nothing else of theirs.
  if (song.test(whole) || ofAlbum.test(named)) return undefined;
  const query = withoutLabel(named) || named;
  const tooLong = !asked && !intent && query.split(' ').length > 5;
  const isVague = isVagueRequest(query) && !namesWhatNot(query);
  if (isVague || tooLong || isQuestionNotRequest(text, query)) return undefined;
  const hint = albumWords.test(text)
    ? 'album'
    : artistWords.test(text) || (saysOnly && !asked)
      ? 'artist'
      : undefined;
  return {
    kind: 'ask',
    query,
    names: [...new Set([query, named, named.replace(trailingLabel, '')])],
    text: behind,
    ...(hint && { hint }),
    only: saysOnly,
    plainly: !!asked || intent,
    add: !saysOnly && adding.test(text),
  };
}

const everything = 'everything|all (?:(?:of )?the )?(?:songs|music|tracks)';
const openers = 'play|put on|go|get|switch|bring|take (?:it|us)|back';
const wholeStation =
  '(?:the )?(?:whole|full|entire|normal|regular|usual) (?:station|mix|playlist|rotation|thing|library|music|list)|normal';
const spaced = (source: string) =>
  new RegExp(`(?<![\\p{L}\\p{N}])(?:${source})(?![\\p{L}\\p{N}])`, 'iu');
const backToAll = [
  spaced(`(?:${openers})(?<between>(?: .*?)?) (?:${everything}|${wholeStation})`),
  spaced('(?:stop|quit|no more)(?: playing)? (?:only|just)'),
  spaced('(?:clear|remove|drop|reset|cancel) (?:the )?(?:filter|focus|chips?)'),
  /^(?:(?:ok|okay|alright|now|and) )*(?:everything|(?:the )?whole station|all of it|all the songs)(?: again)?(?: please)?$/i,
];
const everythingBySomeone = spaced(
  `(?:${everything}) (?:by|from|of|on|but|except|besides|apart|other) [\\p{L}\\p{N}].*`,
);
const smallWords = wordRegex(
  [...beforeFocus, 'go', 'get', 'switch', 'bring', 'take it', 'take us', 'back', 'to', 'we'],
  'g',
);

function asksForEverything(words: string): boolean {
  const text = words.replace(/[^\p{L}\p{N}']+/gu, ' ').trim();
  const match = backToAll.map((pattern) => pattern.exec(text)).find(Boolean);
  if (!match || everythingBySomeone.test(text) || isQuestionNotRequest(words, 'the whole station'))
    return false;
  // "Remind me to get everything ready for Monday" is about something else.
  const rest = text.replace(match[0], match.groups?.between ?? ' ');
  const about = rest.replace(smallWords, ' ').trim();
  return !about || about.split(/\s+/).length <= 2;
}
