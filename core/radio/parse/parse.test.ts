/*
 * Pins down how replies of many shapes become lines that can be spoken. The cases run whole
 * replies through parseScript for a break and parseTurn for a single host, while cleanLine and
 * tagLineItems are also tested on their own. The hosts and item ids below are shared and their
 * order matters: lines without a known speaker go round the hosts, and tags count into the ids.
 */
import { describe, expect, test } from 'vitest';
import { aHost } from '../fixture';
import { cleanLine } from './cleanLine';
import { tagLineItems } from './listTags';
import { parseScript } from './parseScript';
import { parseTurn } from './parseTurn';

const maya = aHost('Maya');
const leo = aHost('Leo Stone');
const hosts = [maya, leo];
/**
 * Tags count from one, so L2 is "dentist"; L9 points past the end and names nothing, yet is still
 * cut from the text.
 */
const ids = ['bill', 'dentist', 'passport'];

/**
 * Gives each line as "maya: text", with an object of marks behind it only if the parser set any.
 * Cases that expect bare text thus also fail on a stray item or cue.
 */
const script = (reply: string, line = hosts) =>
  parseScript(reply, line, 10, ids).map(({ hostId, text, ...marks }) =>
    [`${hostId.split(' ')[0]}: ${text}`, ...(Object.keys(marks).length ? [marks] : [])].flat(),
  );
const two = [['maya: Hello there.'], ['leo: Hi Maya.']];

describe('a reply gives its lines', () => {
  // Several cases depend on the turn order: "Sam" is no host, so his label is dropped and the line
  // goes to Leo, who follows Maya. "Quick heads-up:" stays because an unknown label has to be a
  // single word or a role such as "host". For JSON that is cut off, only whole sentences count, so
  // "And now the" disappears. Lines that clean down to nothing, such as "..." or an emoji, are
  // skipped.
  test.each<[string, string, unknown[]]>([
    [
      'plain JSON',
      '{"lines":[{"host":"Maya","text":"Hello there."},{"host":"Leo","text":"Hi Maya."}]}',
      two,
    ],
    [
      'fenced, with chatter',
      'Sure!\n```json\n{"script":[{"speaker":"MAYA","line":"Hello there"},{"speaker":"DJ Leo Stone","line":"Hi Maya"}]}\n```\nEnjoy!',
      two,
    ],
    [
      'a bare list',
      '[{"name":"Maya","says":"Hello there."},{"name":"Leo","says":"Hi Maya."}]',
      two,
    ],
    [
      'one object a line',
      '{"host":"Maya","text":"Hello there."}\n{"host":"Leo","text":"Hi Maya."}',
      two,
    ],
    [
      'cut off in the middle',
      '```json\n{"lines":[{"host":"Maya","text":"Hello there."},{"host":"Leo","text":"Hi Maya. And now the',
      two,
    ],
    [
      'cut off in a tag',
      '{"lines":[{"host":"Maya","text":"Hello there."},{"host":"Leo","text":"Hi Maya. [show:as',
      two,
    ],
    [
      'cut off after a key',
      '{"lines":[{"host":"Maya","text":"Hello there."},{"host":"Leo","text":"Hi Maya."},{"host":"Ma',
      two,
    ],
    [
      'bare quotes inside',
      '{"lines":[{"host":"Maya","text":"That was "Slow Tide", live."},{"host":"Leo","text":"Hi Maya."}]}',
      [['maya: That was "Slow Tide", live.'], ['leo: Hi Maya.']],
    ],
    [
      'a missing quote',
      '{"lines":[{"host":"Maya","text":"Hello there.},{"host":"Leo","text":"Hi Maya."}]}',
      two,
    ],
    [
      'a line break in a text',
      '{"lines":[{"host":"Maya","text":"Hello\nthere."},{"host":"Leo","text":"Hi Maya."}]}',
      two,
    ],
    [
      'objects glued into one text',
      '{"lines":[{"host":"Maya","text":"Hello there.\\"},{\\"host\\":\\"Leo\\",\\"text\\":\\"Hi Maya."}]}',
      two,
    ],
    [
      'glued with curly quotes',
      '{"lines":[{"host":"Maya","text":"Hello there.”},{“host”:“Leo”,“text”:“Hi Maya.”"}]}',
      two,
    ],
    [
      'broken JSON with a list of tags',
      '{"lines":[{"host":"Maya","text":"Hello there.","tags":[]},{"host":"Leo","text":"Hi "Maya".","tags":["L1"]},]}',
      [['maya: Hello there.'], ['leo: Hi "Maya".']],
    ],
    ['texts with labels', '["Maya: Hello there.", "Sam: Hi Maya."]', two],
    [
      'texts without',
      '["Quick heads-up: lunch is off.", "Hi Maya."]',
      [['maya: Quick heads-up: lunch is off.'], ['leo: Hi Maya.']],
    ],
    ['a play', '**Maya:** Hello there.\n\nLeo Stone — Hi Maya.', two],
    ['a play, announced', 'Sure! Here it is:\n\nMaya: Hello there.\nLeo: Hi Maya.', two],
    ['plain lines', 'Hello there.\n{\n"lines": [\nHi Maya.', two],
    [
      'a line that begins with the time',
      '[time] on the clock.\nHi Maya.',
      [['maya: {TIME} on the clock.'], ['leo: Hi Maya.']],
    ],
    [
      'two lines by one host',
      'Maya: Hello.\nMaya: Nice day.\nLeo Stone: Hi Maya.',
      [['maya: Hello. Nice day.'], ['leo: Hi Maya.']],
    ],
    ['lines of nothing', 'Maya: 🎉\nMaya: ...\nMaya: Hello there.\nLeo Stone: Hi Maya.', two],
  ])('%s', (_, reply, lines) => {
    expect(script(reply)).toEqual(lines);
  });

  // Only Maya is passed in here, and with a single host neighbouring lines stay apart instead of
  // being merged. That is why the cut-off reply gives two lines; its third, "It's {TIME} and", has
  // no whole sentence and is dropped. Items beside the text may be tags or the ids themselves.
  test.each<[string, string, unknown[]]>([
    [
      'a tag names an item',
      'Did you call the dentist? [L2]',
      [['maya: Did you call the dentist?', { items: ['dentist'] }]],
    ],
    [
      'many shapes of tags',
      'All set (items: L1, L2 and L 3). Bye <L9>!',
      [['maya: All set. Bye!', { items: ids }]],
    ],
    [
      'a question to the other host',
      'What was your first record? [show:ask]',
      [['maya: What was your first record?', { showCue: 'ask' }]],
    ],
    [
      'an answer that asks',
      'Mine was jazz. Yours? [Show: ask] [show:reply]',
      [['maya: Mine was jazz. Yours?', { answered: true, showCue: 'ask' }]],
    ],
    [
      'tags in a reply cut off',
      '{"lines":[{"host":"Maya","text":"Pay the bill. [L1]"},{"host":"Maya","text":"Your turn? [show:ask]"},{"host":"Maya","text":"It\'s {TIME} and',
      [
        ['maya: Pay the bill.', { items: ['bill'] }],
        ['maya: Your turn?', { showCue: 'ask' }],
      ],
    ],
    [
      'items beside the text',
      '{"lines":[{"host":"Maya","text":"Pay it.","items":["L1","dentist"]}]}',
      [['maya: Pay it.', { items: ['bill', 'dentist'] }]],
    ],
  ])('with marks: %s', (_, reply, lines) => {
    expect(script(reply, [maya])).toEqual(lines);
  });

  test('or says that there are none', () => {
    // The emoji cleans down to nothing and "{}" is filtered out as a scrap of JSON, so no line
    // remains.
    expect(() => script('🎉\n{}\n')).toThrow('The brain did not write any lines');
    expect(() => script('Hi', [])).toThrow('No hosts');
  });
});

// Brackets and quotes are judged by what they hold. "(softly)" is a stage direction and goes,
// while "(by The Beatles)" stays, since "beat" counts only as a whole word. An odd closing quote
// is cut, but paired ones are kept. A full stop is added only after a letter or digit, so a line
// that ends in ")" or a quote gets none. "Maya-approved" is no label, because a hyphen needs a
// space behind it to be one.
test.each([
  ['**Maya:** Oh my. *laughs*', 'Oh my.'],
  ['(softly) A song (from Lisbon), yes [applause]', 'A song (from Lisbon), yes.'],
  ['*Really* good (by The Beatles)', 'Really good (by The Beatles)'],
  ["Right now it's [time] on a sunny Monday.", "Right now it's {TIME} on a sunny Monday."],
  ["It's {{ Time }} , folks", "It's {TIME}, folks."],
  ['“Good morning, Leo.”', 'Good morning, Leo.'],
  ['She said "hello" to "me"', 'She said "hello" to "me"'],
  ['And that was it."', 'And that was it.'],
  ['## - Up next 👋🏽 , jazz!,', 'Up next, jazz!'],
  ['Maya-approved coffee', 'Maya-approved coffee.'],
  ['1. Stay tuned, [listener name]! #NowPlaying #radio', 'Stay tuned!'],
  ['Up next, #Beautiful, the #1 of that year', 'Up next, #Beautiful, the #1 of that year.'],
  ['I <3 this one. <break time="1s"/> <b>Truly</b>.<|im_end|>', 'I <3 this one. Truly.'],
])('a voice reads "%s" as "%s"', (written, spoken) => {
  expect(cleanLine(written, ['Maya', 'Leo'])).toBe(spoken);
});

describe('one turn', () => {
  // The first line is long enough to be cut when a host repeats it, even with "!" for its full
  // stop. "Hi." is under the 12 characters that an echo needs, so a reply may open with it again.
  const before = ['Good morning, this is Harbor Light.', 'Hi.'];
  const turn = (reply: string) => parseTurn(reply, maya, hosts, before);

  // A turn ends at the first label of another host, so "Maya: Good." after Leo's words is not
  // picked up again. In a list of lines, the first one of Maya's own is taken, even behind Leo's.
  test.each([
    ['Lovely to be here.\nLeo Stone: And me.', 'Lovely to be here.'],
    ['Maya: Lovely to be here.', 'Lovely to be here.'],
    ['**DJ Maya (lead):** Lovely to be here. Leo (smiling): And me.', 'Lovely to be here.'],
    ['{"host":"Maya","text":"Lovely to be here."}', 'Lovely to be here.'],
    ['```json\n{"response":"Lovely to be here."}\n```', 'Lovely to be here.'],
    [
      '{"lines":[{"host":"Leo","text":"No."},{"host":"Maya","text":"Lovely to be here."}]}',
      'Lovely to be here.',
    ],
    ['{"host":"Maya","text":"Lovely to be here. And I', 'Lovely to be here.'],
    ['Lovely to be here. Leo: And me. Maya: Good.', 'Lovely to be here.'],
    ['Sure! Here\'s Maya\'s next line: "Lovely to be here."', 'Lovely to be here.'],
    ['Line 2 of 4: Lovely to be here.\n\n(Word count: 4)', 'Lovely to be here.'],
    ['Lovely to be here. (Note: kept short.)', 'Lovely to be here.'],
    ['Lovely to be here.\n---\n*It sets a warm tone.*', 'Lovely to be here.'],
    ['Good morning, this is Harbor Light! Lovely to be here.', 'Lovely to be here.'],
    ['Hi. Lovely to be here.', 'Hi. Lovely to be here.'],
  ])('%s', (reply, text) => {
    expect(turn(reply).text).toBe(text);
  });

  // Two failures are told apart: words given to someone else, where an unknown name like Sam
  // counts too, and a reply with nothing left once echoes, refusals and unfinished sentences are
  // ruled out.
  test.each([
    ['**Leo Stone**: Let me start.', 'The model wrote for another host.'],
    ['{"speaker":"Leo","text":"Let me start."}', 'The model wrote for another host.'],
    ['{"lines":[{"host":"Sam","text":"Let me start."}]}', 'The model wrote for another host.'],
    ['Good morning, this is Harbor Light.', "Maya's brain returned nothing to say"],
    ["I'm sorry, but I can't help with that.", "Maya's brain returned nothing to say"],
    ['{"host":"Maya","text":"Lovely to be', "Maya's brain returned nothing to say"],
  ])('%s fails', (reply, error) => {
    expect(() => turn(reply)).toThrow(error);
  });
});

test('items of Your list are tied to the lines that speak of them', () => {
  // The entries of "about" belong to the ids at the same positions. An item needs a telling word
  // in the line: "call" is too common, so "Call me later today." gets no item although "Call the
  // dentist" shares that word. The id "gone" is not on the list and is dropped.
  const list = {
    lines: [],
    spoken: [],
    ids,
    asks: ['dentist', 'passport'],
    about: ['Pay the electric bill', 'Call the dentist', 'Renew the passport'],
  };
  const lines = [
    { hostId: 'maya', text: 'That electric bill is due today.' },
    { hostId: 'leo', text: 'And the dentist? Did you call?' },
    { hostId: 'maya', text: 'Your passport could use a look.', items: ['gone'] },
    { hostId: 'leo', text: 'Call me later today.' },
  ];
  // The bill gets no "asks" because the list does not name it there. The passport line does,
  // though it has no question mark, since no other line asks about that item aloud.
  expect(tagLineItems(lines, list).map(({ items, asks }) => [items, asks])).toEqual([
    [['bill'], undefined],
    [['dentist'], ['dentist']],
    [['passport'], ['passport']],
    [undefined, undefined],
  ]);
  // Without a list no id is known, so even the items a line came with are removed.
  expect(tagLineItems(lines)[2]).toEqual({
    hostId: 'maya',
    text: 'Your passport could use a look.',
  });
});
