/*
 * Fixes the exact output of the text helpers that the folder exports together: matching keys,
 * hashes, canonical JSON, file names, figures, voice labels, import progress and random ids. Most
 * cases are tables of input and expected text. The import test differs, since its result depends
 * on the order in which `start` and `finish` are called.
 */
import { describe, expect, it } from 'vitest';
import {
  base64urlDecode,
  base64urlEncode,
  canonicalJson,
  clockText,
  fileName,
  formatDuration,
  formatSize,
  hash53,
  ImportProgress,
  normalizeText,
  randomBytes,
  randomId,
  splitArtistTitle,
  timeLeftText,
  titleFromFileName,
  voiceLanguageLabel,
  voiceSpeaks,
} from '.';

describe('texts that other devices compare', () => {
  // In the first row NFKD parts the é from its accent, which is then dropped, "&" becomes "and",
  // and the hyphen turns into a space.
  it.each([
    ['Beyoncé & Jay-Z', 'beyonce and jay z'],
    ['  Übermut!! ', 'ubermut'],
    ['AC/DC', 'ac dc'],
    [undefined, ''],
  ])('the matching key of %j is %j', (text, key) => expect(normalizeText(text)).toBe(key));

  it('hashes text and bytes alike, with 14 digits', () => {
    expect(hash53('a')).toBe('1c2ba782c97901');
    // 97 is the UTF-8 byte of "a", so the text and its bytes must share one hash.
    expect(hash53(new Uint8Array([97]))).toBe('1c2ba782c97901');
    expect(hash53('a', 7)).not.toBe(hash53('a'));
    expect(hash53('177')).toHaveLength(14);
  });

  // Keys are sorted at each depth, capitals first. An undefined property disappears, while an
  // undefined array element becomes null to keep the positions of the others.
  it.each([
    [{ b: 1, a: undefined, c: [undefined, 2] }, '{"b":1,"c":[null,2]}'],
    [{ b: { z: 'é"', y: null }, B: true }, '{"B":true,"b":{"y":null,"z":"é\\""}}'],
    [undefined, 'null'],
  ])('the one JSON text of %j', (value, text) => expect(canonicalJson(value)).toBe(text));
});

describe('names of files', () => {
  // A track number goes only if a title is left, so "07" stays, and so does the year 2024. A "#"
  // is part of a file's name but starts a fragment in a web address.
  it.each([
    ['01 - Intro.mp3', 'Intro'],
    ['1-02. Song.flac', 'Song'],
    ['2024 Song.mp3', '2024 Song'],
    ['07.mp3', '07'],
    ['Artist/Symphony #5.mp3', 'Symphony #5'],
    ['#1 Crush.mp3', '#1 Crush'],
    ['C:\\Music\\What_Now?.ogg', 'What Now?'],
    ['C:\\Music\\Song.mp3?v=2.1', 'Song'],
    ['https://radio.example/live/Song.php?id=a/b#x', 'Song'],
  ])('%s is titled %s', (path, title) => expect(titleFromFileName(path)).toBe(title));

  it('a name that is only a query stays a name', () => {
    expect(fileName('music/?.mp3')).toBe('?.mp3');
  });

  // Only the first separator splits. In " - B" it stands at index 0 with no artist before it, so
  // the whole trimmed text is the title.
  it.each([
    ['A - B - C', { artist: 'A', title: 'B - C' }],
    [' - B', { title: '- B' }],
  ])('%j holds an artist and a title', (text, parts) =>
    expect(splitArtistTitle(text)).toEqual(parts),
  );
});

// 59.6 minutes must round up to "1 hr" and not to "60 min". For the time left, 10 of 100 items in
// 800 seconds is 80 seconds each, so the other 90 need 7,200 seconds, or two hours.
it.each([
  [formatSize(-1), '0 MB'],
  [formatSize(1023), '1023 B'],
  [formatSize(1536), '2 KB'],
  [formatSize(1.5 * 2 ** 20), '1.5 MB'],
  [formatDuration(10_000), '1 min'],
  [formatDuration(0), '0 min'],
  [formatDuration(65 * 60_000), '1 hr 5 min'],
  [formatDuration(59.6 * 60_000), '1 hr'],
  [clockText(59_999), '0:59'],
  [clockText(3_600_000), '1:00:00'],
  [clockText(Number.NaN), '0:00'],
  [timeLeftText({ total: 100, done: 4, startedAt: 0 }, 60_000), ''],
  [timeLeftText({ total: 100, done: 50, startedAt: 0 }, 60_000), 'about 1 min left'],
  [timeLeftText({ total: 100, done: 10, startedAt: 0 }, 800_000), 'about 2 h left'],
])('figures as the listener reads them: %s', (text, wanted) => expect(text).toBe(wanted));

it('voices name what they speak', () => {
  expect(voiceLanguageLabel({ languages: ['cmn', 'es'] })).toBe(
    'Bilingual: Mandarin Chinese, Spanish',
  );
  expect(voiceLanguageLabel({ language: 'not a code' })).toBe('not a code');
  // The code for Mandarin has to match a Chinese tag, even one with a region.
  expect(voiceSpeaks({ language: 'cmn' }, 'zh-TW')).toBe(true);
  expect(voiceSpeaks({}, 'en')).toBe(false);
});

it('an import shows what is being read before what is done, and counts what never began', () => {
  const progress = new ImportProgress(20, 0);
  for (let i = 0; i < 5; i++) progress.start(`${i}`, `${i}.mp3`);
  progress.finish('0', 'added', { title: 'Zero' });
  // This id was never started, yet it counts as done and failed, and its id serves as its name.
  progress.finish('lost', 'failed');
  progress.finish('1', 'duplicate');
  const { recent, ...counters } = progress.snapshot();
  expect(counters).toEqual({ total: 20, done: 3, added: 1, skipped: 1, failed: 1, startedAt: 0 });
  // Items 4, 3 and 2 are still open and come first, newest first. The finished ones follow, the
  // last finished leading.
  expect(recent.map(({ name }) => name)).toEqual([
    '4.mp3',
    '3.mp3',
    '2.mp3',
    '1.mp3',
    'lost',
    '0.mp3',
  ]);
});

it('ids and bytes are safe in addresses', () => {
  expect(randomId()).toMatch(/^[\w-]{21}$/);
  // 60,001 is one more than a multiple of 3, so the encoding ends in an incomplete group, where
  // padding would otherwise stand.
  const bytes = randomBytes(60_001);
  expect(base64urlEncode(bytes)).toBe(Buffer.from(bytes).toString('base64url'));
  expect(base64urlDecode(base64urlEncode(bytes))).toEqual(bytes);
  // Five characters leave one over after a group of four, and its 6 bits can't make a byte.
  expect(() => base64urlDecode('abcde')).toThrow('Not base64url');
});
