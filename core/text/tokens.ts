const stopWords = new Set(
  `a an the and or but so of to in on at for with from by about as is are was were be been being am it
its this that these those i im me my mine myself you youre your yours yourself we our us they them
their he she him her his hers do does did done have has had will would can could should just really
very too also not no yes there here what when where who how which than then if into out up down over
again some any all every each more most much many one get got gets going go goes listener listeners
el los las un una unos unas y o de del al en que es por para con sin se su sus lo le les mi mis te tu
tus yo nos ella ellos ellas muy mas pero como cuando donde este esta esto eso esa ese hay fue ser
estar si ya tambien
и в во не что он она оно они на я с со как а то все всё так его её ее но да ты к у же вы за бы по
только мне было вот от меня еще ещё нет о об из ему теперь когда даже ну ли если уже или ни быть был
была были до вас там потом себя ей может тут где есть для мы тебя их чем сам без тоже себе под будет
тогда кто этот эта это эти того тот`.split(/\s+/),
);

/** Scripts written without spaces between words. */
const unspaced =
  /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Thai}\p{Script=Lao}\p{Script=Khmer}\p{Script=Myanmar}]/u;
const endings = ['ing', 'ies', 'ied', 'ed', 'es', 's', 'ly'];

function stem(word: string): string {
  const ending = /^[a-z\d]+$/.test(word) ? endings.find((end) => word.endsWith(end)) : undefined;
  const root = ending && word.length > ending.length + 3 ? word.slice(0, -ending.length) : word;
  return [...root].slice(0, 5).join('');
}

/**
 * The tokens by which texts are matched: without accents, small words and endings, so that
 * "my sister's visits" meets "sister visiting". A token may come twice.
 */
export function contentTokens(text: string): string[] {
  const words = text
    .normalize('NFD')
    .replace(/(\p{Script=Latin})\p{M}+/gu, '$1')
    .normalize('NFC')
    .toLowerCase()
    .replace(/['‘’]/g, '')
    .match(/[\p{L}\p{M}\p{N}]+/gu);
  return (words ?? []).flatMap((word) => {
    const letters = [...word];
    if (letters.length < 2 || stopWords.has(word)) return [];
    if (letters.length < 3 || !unspaced.test(word)) return stem(word);
    return letters.slice(1).map((letter, i) => `${letters[i]}${letter}`);
  });
}

/** From 0 to 1: the share of the tokens of both texts that they have in common. */
export function textSimilarity(a: string, b: string): number {
  const [left, right] = [new Set(contentTokens(a)), new Set(contentTokens(b))];
  const shared = [...left].filter((token) => right.has(token)).length;
  return shared && shared / (left.size + right.size - shared);
}

/** The words that can tell two questions apart. */
export function significantWords(text: string): string[] {
  return (text.toLowerCase().match(/[\p{L}\p{M}\p{N}]+/gu) ?? []).filter((word) => word.length > 2);
}

export const hasLetterOrDigit = (text: string) => /[\p{L}\p{N}]/u.test(text);

/** Matches any of the words or phrases as whole words, in every script. */
export function wordRegex(words: readonly string[], flags = ''): RegExp {
  const alternatives = words
    .map((word) => word.replace(/[\\^$.*+?()[\]{}|/]/g, '\\$&').replace(/\s+/g, '\\s+'))
    .join('|');
  const letter = '[\\p{L}\\p{M}\\p{N}]';
  return new RegExp(
    `(?<!${letter})(?:${alternatives})(?!${letter})`,
    `iu${flags.replace(/[iu]/g, '')}`,
  );
}
