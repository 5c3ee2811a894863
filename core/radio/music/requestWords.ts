import { wordRegex } from '@/core/text';

/** "Play", in the languages that listeners speak with their hosts. */
export const songVerbs = [
  ...['throw on', 'put on', 'queue up', 'play', 'spin', 'queue', 'request', 'hear', 'blast'],
  ...['quiero escuchar', 'ponme', 'ponnos', 'pon', 'reproduce', 'tócame'],
  ...['quero ouvir', 'coloca', 'põe', 'bota'],
  ...['je veux écouter', 'mets', 'joue'],
  ...['ich will hören', 'spiel', 'spiele'],
  ...['voglio ascoltare', 'metti', 'suona'],
  ...['хочу послушать', 'включи', 'включите', 'поставь', 'поставьте'],
  ...['сыграй', 'сыграйте', 'запусти', 'запустите'],
];

const songWord = [
  ...['the song', 'song', 'track', 'tune'],
  ...['la canción', 'canción', 'la chanson', 'chanson', 'das lied', 'la canzone'],
  ...['песню', 'песня', 'трек'],
];
const politeWords = [
  ...['please', 'pls', 'por favor', "s'il te plaît", "s'il vous plaît", 'bitte', 'per favore'],
  ...['пожалуйста', 'maybe', 'next', 'now', 'right now', 'after this', 'again'],
];

const refusal = new RegExp(
  `${wordRegex(["don't", 'dont', 'do not', 'never', 'stop', 'não', 'ne']).source}(?:\\s+(?:${[
    ...['you', 'ever', 'even', 'just', 'please', 'want', 'wanna', 'need', 'like', 'to', 'let'],
    ...['me', 'us', 'it', 'them', 'when', 'play', 'put on', 'hear', 'queue', 'request'],
  ].join('|')}))*\\s+$`,
  'iu',
);

/** "I play the guitar" and "I have to put on a jacket"; not "can I play" or "I want to play". */
const ownDoing =
  /(?<!(?:can|could|may|shall|should)\s+)(?<![\p{L}\p{N}'])(?:i|they)(?:'ll|'m|'re)?(?:\s+(?:have|need|got|gotta|had|used|going|will|must|to|always|often|usually|sometimes|just|also|still|am|are))*\s+(?:play|put on)$/iu;

/** "Put on the kettle" is no song; "play The Kettle" may be one. */
const putsOnThings =
  /^put on (?:(?:the|an?|my|your|some) )?(?:kettle|coffee|tea|oven|dinner|lights?|heating|jacket|coat|hat|shoes|socks|glasses|pants|seat ?belt|headphones|tv|television|telly|fan|heater|alarm|timer|washing|dishwasher)(?=\W*$|[,.;!?]|\s+(?:and|for|please|when|while|then|first|now)(?!\p{L}))/iu;

/** "Remind me to play tennis" and "the play starts at eight" ask for no music. */
const otherPlay =
  /(?<![\p{L}\p{N}'])(?:(?:(?:remind (?:me|us)|learn) (?:to|about)|add)(?:(?! and | then |[,;.!?]).)* |(?:the|an?|my|our|this|that) (?=play$))(?:play|put on|queue|request|hear|spin)$/iu;
const hearsOf =
  /^hear (?:about|that|what|how|why|if|your|you|from (?:you|her|him|them))(?!\p{L})/iu;

/** The first of the verbs that asks for something: "don't play Halo, play Low Tide". */
export function findVerb(text: string, verbs: RegExp): RegExpExecArray | undefined {
  for (const found of text.matchAll(verbs)) {
    const before = text.slice(0, found.index);
    const [until, since] = [before + found[0], text.slice(found.index)];
    const asks = !refusal.test(before) && !ownDoing.test(until) && !otherPlay.test(until);
    if (asks && !putsOnThings.test(since) && !hearsOf.test(since)) return found;
  }
  return undefined;
}

/** What comes between the verb and the title. "Let's" is not here: it begins titles. */
export const beforeSong = [
  ...songVerbs,
  ...songWord,
  ...politeWords,
  ...['can', 'could', 'would', 'will', 'you', 'me', 'us', 'some', 'something', 'a little'],
  ...['little', 'bit', 'of', 'just', 'i want to', "i'd like to", 'i would like to', 'love to'],
  ...['puedes', 'podrías', 'можешь', 'можно', 'мне', 'нам'],
];

/** What comes behind the title. "Me" and "you" are not here: they end titles. */
export const afterSong = [
  ...songWord,
  ...politeWords,
  ...['for me', 'for us', 'one more time', 'right', 'just'],
];

const moods =
  'upbeat|chill|chilled|calm|relaxing|relaxed|happy|sad|slow|fast|energetic|mellow|party|dance|dancey|loud|quiet|soft|groovy|funky|romantic|moody|fun|different|else|new|good|nice|old|older|classic|random|anything|whatever|another|next|best|love|favou?rites?|slower|faster|louder|quieter|softer|happier|radio|music|songs?|tunes?|ones?|news|headlines|weather|forecast|games?';
/** A mood or a manner: it names no song. */
const vague = new RegExp(
  `^(?:(?:more|an?|the|my|your|something|some|really|very|super|kinda|bit) )*(?:an?|any|the|my|your|${moods})(?: (?:music|songs?|tunes?|stuff|ones?|vibes?))?$`,
);

/** "Anything but Nia Oak", "something other than Dusk" and "less Dusk" say what is not to play. */
const excluding =
  /^(?:(?:(?:any|every|some)(?:thing|one|body)|whatever|all|music|songs?)(?: else)? )?(?:but|except|other than|besides|apart from) |^(?:less|no more) /;

/** Both of song texts. */
export const namesWhatNot = (query: string): boolean => excluding.test(query);
export const isVagueRequest = (query: string): boolean =>
  !query || vague.test(query) || namesWhatNot(query);

/** "Play that song again", without the words around the title. */
export const pointsBack = (query: string): boolean =>
  /^(?:it|that|this|(?:that|this) one|the (?:same|last)(?: one)?)$/.test(query);
export const againWords = wordRegex([
  ...['again', 'once more', 'one more time', 'another time', 'the same', 'the last'],
]);

export const onlyWords = ['only', 'just', 'nothing but', 'exclusively'];
export const addingWords = [
  ...['also', 'too', 'as well', 'add', 'mix in', 'throw in', 'in the mix', 'to the mix', 'plus'],
];
export const focusVerbs = [
  ...['play', 'put on', 'spin', 'queue up', 'queue', 'request', 'hear', 'blast', 'throw on'],
  ...['give me', 'switch to', 'change to', 'go with'],
];
export const albumWords = wordRegex(['album', 'record', 'lp']);
export const artistWords = wordRegex([
  ...['artist', 'band', 'singer', 'songs by', 'music by', 'stuff by', 'tracks by', 'anything by'],
  ...['everything by', 'some', 'more of', 'more from', 'more by'],
]);

const musicWords = [
  ...['songs', 'tracks', 'tunes', 'music', 'stuff', 'playing', 'anything', 'everything', 'more'],
  ...['on repeat', 'for a while', 'for now', 'from my library', 'from the library'],
  ...['the whole thing', 'thanks', 'thank you', 'hey', 'ok', 'okay', 'so'],
];
export const beforeFocus = [
  ...beforeSong,
  ...focusVerbs,
  ...onlyWords,
  ...addingWords,
  ...musicWords,
  'i want',
];
export const afterFocus = [...afterSong, ...onlyWords, ...addingWords, ...musicWords];

/** What one says around an artist's name without naming a song. */
const aroundArtist = new RegExp(
  `(?<= )(?:${moods}|an?|the|that|this|those|some|any|more|another|radio|mix|all|something|everything|tracks?|stuff|by|from|of|with|about|album|record|lp|artist|band|singer|called|named|early|earlier|late|later|newer|live|acoustic|best|greatest|hits?|favou?rites?|great|my|our|your|really|just|only|\\d+|two|three|four|five|few|couple) `,
  'g',
);
const circumstance =
  /^ (?:while|until|till|for|during|in|on|at|to|all|this|as|when|because|since|and|or|then|instead|first|today|tonight) .*/;

/** "Halo by Nia Oak" and "that Nia Oak song about the rain" mean one song; both are song texts. */
export function namesSongBeside(query: string, artist: string): boolean {
  const [before = ' ', after = ' '] = ` ${query} `
    .split(` ${artist} `, 2)
    .map((part) => `${part} `);
  return [before, ` ${after}`.replace(circumstance, ' ')].some(
    (part) => part.replace(aroundArtist, '').trim() !== '',
  );
}
