/*
 * Follows written lines up to the words that are voiced: where the time goes, what is said without
 * it, and how relative phrases change with the delay. The moments are fixed, so the expected words
 * are too. The last part builds small audio files byte by byte and checks the length that
 * clipDurationMs reads from them.
 */
import { expect, test } from 'vitest';
import { anEvent, aPacket, morning, song } from '../fixture';
import { clipDurationMs } from './clipLength';
import { findRelativeTimes, relativeTextAt, safeRelativeText } from './relativeTimes';
import { songNames } from './songNames';
import { claimsTime, fillTime, finishLines, placeTimeLine } from './timeLine';

const minute = 60_000;
const lines = (...texts: string[]) => texts.map((text) => ({ hostId: 'maya', text }));
/**
 * Returns the texts and the plain version of the time line, which is undefined when no line tells
 * the time.
 */
const place = (texts: string[], wantTime = true, next?: ReturnType<typeof song>) => {
  const placed = placeTimeLine(lines(...texts), { wantTime, next });
  return [placed.lines.map(({ text }) => text), placed.time?.plain];
};

// Rows hold the written lines, the placed lines and the last line without its time. In the second
// row the time sentence moves to the last line, while its other clause stays behind as a line of
// its own. In the fourth, "It's 9:48." is dropped as a claim and a marked sentence takes its
// place.
test.each([
  [
    ["It's {TIME}.", "Here's the weather."],
    ["It's {TIME}. Here's the weather."],
    "Here's the weather.",
  ],
  [
    ["It's {TIME}, and that's the news.", "Here's the weather."],
    ["That's the news.", "It's {TIME}, and that's the news. Here's the weather."],
    "That's the news. Here's the weather.",
  ],
  [
    ['Good morning.', "Right now it's [time] on a sunny Monday."],
    ['Good morning.', "Right now it's {TIME} on a sunny Monday."],
    '',
  ],
  [['Morning!', "It's 9:48. Stay warm."], ['Morning!', "It's {TIME}. Stay warm."], 'Stay warm.'],
  [
    ["It's {{ Time }}, {TIME} already, time for coffee."],
    ["It's {TIME}, already, time for coffee."],
    'Already, time for coffee.',
  ],
])('%o: only the last line tells the time: %o', (written, placed, plain) => {
  expect(place(written)).toEqual([placed, plain]);
});

test('without a time check no line tells the time, and the next song is always named', () => {
  expect(
    place(["It's {TIME}.", "It's 3 p.m., by the way. Lovely day."], false, song('Paper Boats')),
  ).toEqual([["Lovely day. Here's Paper Boats by The Lanterns."], undefined]);
  // The time sentence goes, but the rest still names the song, so no "Here's" is added. Case, a
  // guest and a remaster note make no difference to that.
  const named = ["It's {TIME}. Up next, PAPER BOATS!"];
  for (const title of ['Paper boats', 'Paper Boats (feat. Ana) - 2011 Remaster']) {
    expect(place(named, true, song(title))[1]).toBe('Up next, PAPER BOATS!');
  }
  // The empty artist leaves out "by", and only the note in square brackets is taken off the title.
  expect(place(['Hi.'], false, song('(No) Rain [Live]', ''))[0]).toEqual(["Hi. Here's (No) Rain."]);
});

// A line that says when something happens is not one that says what time it is.
test.each([
  ["It's three twenty.", true],
  ["We're at 3:45.", true],
  ["It's just past noon.", true],
  ['Coming up on eleven o’clock.', true],
  ["It's almost 3 PM", true],
  ["It's a quarter past ten.", true],
  ["It's at 3 PM on Friday.", false],
  ["Your sister's visit is coming up on Saturday at noon.", false],
  ["It's with Sam at 3 PM.", false],
  ["It's raining until noon.", false],
  ["We're at 72 degrees.", false],
  ["It's three twenty-five degrees.", false],
])('"%s" claims the time: %s', (sentence, claim) => {
  // A word such as "at", "until" or "with" between the opening and the clock time makes it the
  // time of something else. A unit such as "degrees" after spelled numbers rules them out as well.
  expect(claimsTime(sentence)).toBe(claim);
});

test('a time in a name is no time', () => {
  // songNames gives the spoken forms, so "12:51 (Live)" is known as "12:51", the way the line says
  // it.
  const names = [song('Midnight Bus', 'Noon'), song('12:51 (Live)')].flatMap(songNames);
  const said = "It's 12:51. Up next, it's Noon with Midnight Bus.";
  const { lines: kept } = placeTimeLine(lines(`${said} It's midnight.`), {
    wantTime: false,
    names,
  });
  // Only "It's midnight." goes: "Midnight" is known just as a part of "Midnight Bus", and a name
  // counts as a whole.
  expect(kept).toEqual(lines(said));
});

test('the answer to a caller may be a time', () => {
  const [answer] = lines("It's one o'clock, Robin.");
  expect(placeTimeLine(answer ? [answer] : [], { wantTime: false, isAnswer: true }).lines).toEqual([
    answer,
  ]);
});

test('written at 9:59 and aired at 10:00 it is ten o’clock', () => {
  // Months count from 0, so the 2 in the middle is March.
  const written = new Date(2026, 2, 2, 9, 59).getTime();
  const { timeLine, voiced } = finishLines(lines("it's {TIME}, and the kettle is on."), {
    wantTime: true,
    airAt: written,
    packet: {},
    stationName: 'Harbor Light',
  });
  // The template keeps its mark until it is filled, so a minute's delay changes the hour that is
  // said.
  expect(fillTime(timeLine?.template ?? '', written + minute)).toBe(
    "It's ten o'clock, and the kettle is on.",
  );
  // The version without the time loses the joining "and" too and gets a capital, to stand as a
  // sentence.
  expect(voiced).toEqual(['The kettle is on.']);
});

// The time gets its capital from the full stop and space right before the mark. The "with" after
// "R.E.M." stays lower case because only the time is ever changed there.
test('the time opens a sentence in upper case; the points of a name end none', () => {
  const said = 'Up next, R.E.M. with Nightswimming. {TIME} already.';
  expect(fillTime(said, morning)).toBe(
    'Up next, R.E.M. with Nightswimming. Nine forty-eight already.',
  );
});

test('a line that is only the time has words for when it cannot be told', () => {
  const finish = (...texts: string[]) =>
    finishLines(lines(...texts), {
      wantTime: true,
      airAt: morning,
      packet: {},
      stationName: 'Harbor Light',
    });
  // The only line of a break can't be left silent, so the station's name stands in, both on screen
  // and in the voice.
  const alone = finish("It's {TIME}.");
  expect([alone.lines[0]?.text, alone.voiced]).toEqual([
    "You're listening to Harbor Light.",
    ["You're listening to Harbor Light."],
  ]);
  // Another line is there to be heard, so the voiced text may stay empty. The shown text then
  // falls back to the time at airAt.
  const last = finish('Morning!', "It's {TIME}.");
  expect([last.lines[1]?.text, last.voiced]).toEqual(["It's nine forty-eight.", ['Morning!', '']]);
});

/**
 * Twelve minutes after 9:48, the moment of `morning`, is 10:00, the "10 AM" in the rows below.
 */
const packet = aPacket({ calendar: [anEvent('Standup', 12)] });

// Rows hold the text, the delay in minutes, the words after that delay and the words for any time.
// In the row with two phrases, 9:58 and 9:57 both lie within three minutes of the meeting at
// 10:00, so a minute later both say eleven minutes.
test.each([
  [
    'The meeting starts in 12 minutes',
    5,
    'The meeting starts in seven minutes',
    'The meeting starts at 10 AM',
  ],
  ['In an hour we eat.', 20, 'In forty minutes we eat.', 'Soon we eat.'],
  ['It began ten minutes ago', 2, 'It began twelve minutes ago', 'It began a little while ago'],
  ['The show starts right now!', 0, 'The show starts right about now!', 'The show starts soon!'],
  [
    'In ten minutes, then in nine minutes',
    1,
    'In eleven minutes, then in eleven minutes',
    'At 10 AM, then at 10 AM',
  ],
  ['A line about nothing', 5, 'A line about nothing', 'A line about nothing'],
])('"%s", %i minutes later: "%s"; at any time: "%s"', (text, late, later, always) => {
  // The phrases are found once, for the moment of writing, and serve both wordings.
  const phrases = findRelativeTimes(text, morning, packet);
  expect(relativeTextAt(text, phrases, morning + late * minute)).toBe(later);
  expect(safeRelativeText(text, phrases)).toBe(always);
});

/**
 * The declared and the held size are separate, so that a header can promise more data than follows
 * it.
 */
function wav(declared: number, held: number): Blob {
  const head = new DataView(new ArrayBuffer(44));
  const write = (at: number, text: string) =>
    [...text].forEach((char, i) => {
      head.setUint8(at + i, char.charCodeAt(0));
    });
  write(0, 'RIFF');
  write(8, 'WAVEfmt ');
  head.setUint32(16, 16, true);
  // The bytes per second: 32,000 bytes of data at this rate last 2000 ms. The `true` writes the
  // low byte first, as WAV files need.
  head.setUint32(28, 16_000, true);
  write(36, 'data');
  head.setUint32(40, declared, true);
  return new Blob([head, new Uint8Array(held)]);
}

/** MPEG-1 Layer III, 128 kbit/s, 44.1 kHz; behind an ID3 tag of 300 bytes. */
function mp3(frames?: number): Blob {
  // Without a count the length follows from the size: 1600 bytes at 128 kbit/s, or 16,000 bytes a
  // second, last 100 ms.
  const frame = new DataView(new ArrayBuffer(1600));
  frame.setUint32(0, 0xfffb9000);
  // With a count, the length comes from the frames: 1000 of 1152 samples each at 44,100 a second
  // last 26,122 ms, however few bytes are there.
  if (frames) {
    frame.setUint32(36, 0x58696e67);
    frame.setUint32(40, 1);
    frame.setUint32(44, frames);
  }
  // Ten bytes of header and 300 of content. The size in the header has seven bits to a byte, so 2
  // and 44 mean 2 × 128 + 44 = 300. Counting the tag as sound would make the file without a count
  // too long.
  const tag = new Uint8Array(310);
  tag.set([0x49, 0x44, 0x33, 4, 0, 0, 0, 0, 2, 44]);
  return new Blob([tag, frame]);
}

test.each([
  ['a WAV file', wav(32_000, 32_000), 2000],
  ['one that declares more than it holds', wav(0xffffffff, 16_000), 1000],
  ['an MP3 with a count of frames', mp3(1000), 26_122],
  ['an MP3 without', mp3(), 100],
  ['something else', new Blob(['OggS and more than twelve bytes']), undefined],
])('the length of %s', async (_, file, ms) => {
  // A format that isn't recognised gives undefined and doesn't reject.
  expect(await clipDurationMs(file)).toBe(ms);
});
