/*
 * Checks the breaks that are written from templates, without a brain, by comparing finished lines
 * or searching many of them for flaws. Chance is passed in as a function, so a fixed number
 * settles which branch and which template are taken, and the expected texts depend on the order of
 * the template lists. The first tests pin single breaks and the choices of PhrasePicker; the later
 * ones run whole planned breaks through scriptedBreak and look for broken sentences or repeats.
 * The gist of a Notion page is tested on its own at the end.
 */
import { expect, test } from 'vitest';
import type { BreakRecord } from '@/core/db';
import {
  aBreak,
  aHost,
  anEvent,
  aPacket,
  aPlan,
  aStation,
  morning,
  seeded,
  song,
} from '../fixture';
import { breakTopics, planBreak } from '../plan/planBreak';
import type { BreakPacket, BreakPlan } from '../types';
import { notionPageGist } from './notionPage';
import { PhrasePicker } from './phrasePicker';
import { scriptedBreak, scriptedLineFor } from './scriptedBreak';
import { outroLines } from './templates';

const maya = aHost('Maya');
const leo = aHost('Leo');
const next = song('Paper Boats', 'Nia Oak');
/**
 * The facts that the cases share. A case replaces whole fields of it, so one that changes only
 * part of the weather has to spread the old weather in.
 */
const packet = aPacket({
  songBefore: song('Slow Tide'),
  songAfter: next,
  calendar: [anEvent('Standup', 12)],
  weather: { condition: 'overcast', temperature: 61, place: 'Lisbon' } as BreakPacket['weather'],
});
/**
 * An item holds only a segment and a key, while the words come from the packet. That is why a
 * planned calendar item yields nothing once the calendar is gone from the packet, and why the
 * dossier further down carries the same key.
 */
const calendar = { segment: 'calendar' as const, key: 'calendar:standup' };
const weather = { segment: 'weather' as const, key: 'weather' };
const time = { segment: 'time' as const, key: 'time' };

/**
 * At the default luck of 0.5 neither chance(0.4) nor chance(0.5) succeeds, because the comparison
 * is strictly less than, so there are no remarks, asides or catchphrases. A luck of 0 makes every
 * chance succeed and takes the first template that is left. Each line gets its host's id in front,
 * so the turns are checked along with the words.
 */
const write = (
  plan: Partial<BreakPlan>,
  hosts = [maya, leo],
  over: Partial<BreakPacket> = {},
  luck = 0.5,
) =>
  scriptedBreak(aStation(), hosts, aPlan(plan), { ...packet, ...over }, { rand: () => luck }).map(
    ({ hostId, text }) => `${hostId}: ${text}`,
  );

// Each row is a title, the arguments for write and the lines expected. In the case with too much
// for two lines, dealLines starts with four: outro, calendar, weather and intro. It joins the
// second and third, then the first and the result, which leaves Maya with three pieces and Leo
// with the intro. Joining starts in front of the last line, so the lead into the song stays apart
// as long as the target is above one.
test.each<[string, Parameters<typeof write>, string[]]>([
  [
    'the hosts take turns, and the last line leads into the song',
    [{ items: [calendar, weather, time], outro: true, intro: true, lines: 4 }],
    [
      'maya: And that was The Lanterns, with Slow Tide.',
      'leo: Your calendar says Standup in twelve minutes.',
      'maya: Weather for Lisbon: overcast, 61 degrees.',
      'leo: Right now it’s {TIME}. Up next, Paper Boats by Nia Oak.',
    ],
  ],
  [
    'most breaks are no longer than what there is to say',
    [{ intro: true, lines: 3 }, [maya]],
    ['maya: Up next, Paper Boats by Nia Oak.'],
  ],
  [
    'now and then a host alone says what station this is',
    [{ intro: true, lines: 3 }, [maya], {}, 0],
    [
      'maya: You’re tuned to Harbor Light.',
      'maya: Enough talking. This is Paper Boats, by Nia Oak.',
    ],
  ],
  [
    'with only a song to announce, the hosts may have a word first',
    [{ intro: true, lines: 2 }, [maya, leo], {}, 0],
    [
      'leo: Nothing to report over here, Maya.',
      'maya: Then let’s play something. Enough talking. This is Paper Boats, by Nia Oak.',
    ],
  ],
  [
    'what is too much for the lines is joined',
    [{ items: [calendar, weather], outro: true, intro: true, lines: 2 }],
    [
      'maya: And that was The Lanterns, with Slow Tide. Your calendar says Standup in twelve minutes. Weather for Lisbon: overcast, 61 degrees.',
      'leo: Up next, Paper Boats by Nia Oak.',
    ],
  ],
  [
    'a caller is answered by their words',
    [{ kind: 'callin', callIn: 'Play something upbeat please', lines: 3 }, [maya]],
    [
      'maya: Robin, you’re on the air.',
      'maya: More energy it is. Somebody move the coffee table.',
      'maya: Call again any time. The music’s all yours.',
    ],
  ],
  [
    'a caller’s day is told once',
    [{ kind: 'callin', callIn: 'What about today?', lines: 3, items: [calendar] }, [maya]],
    [
      'maya: Robin, you’re on the air.',
      'maya: Let me look. You have Standup in twelve minutes.',
      'maya: Call again any time. The music’s all yours.',
    ],
  ],
  [
    'a caller hears what song that was',
    [{ kind: 'callin', callIn: 'What song was that?', lines: 3 }, [maya]],
    [
      'maya: Robin, you’re on the air.',
      'maya: That’s Slow Tide by The Lanterns.',
      'maya: Call again any time. The music’s all yours.',
    ],
  ],
  [
    'nobody cheers at bad news',
    [{ kind: 'callin', callIn: 'I had a terrible day', lines: 3 }, [maya]],
    [
      'maya: Robin, you’re on the air.',
      'maya: That sounds hard. I’m glad you told us.',
      'maya: Call again any time. The music’s all yours.',
    ],
  ],
  [
    'a host called by name can still not do everything',
    [{ kind: 'callin', callIn: 'Leo can you dim the lights', lines: 3 }, [leo]],
    [
      'leo: Robin, you’re on the air.',
      'leo: I wish I could. Ask me for a song, or to remind you of something.',
      'leo: Call again any time. The music’s all yours.',
    ],
  ],
  [
    'but no question is made up',
    [{ kind: 'callin', callIn: 'It is my birthday on Friday.', lines: 3 }, [maya]],
    [
      'maya: Robin, you’re on the air.',
      'maya: Got it: It is my birthday on Friday. I’m glad you called.',
      'maya: Call again any time. The music’s all yours.',
    ],
  ],
  [
    'but with their song when it was found',
    [
      {
        kind: 'callin',
        callIn: 'Play Low Sun please',
        request: { query: 'low sun', found: song('Low Sun', '') },
        lines: 2,
      },
      [maya],
    ],
    [
      'maya: Robin, you’re on the air.',
      'maya: One from the request line. I found it: Low Sun, coming up.',
    ],
  ],
  [
    'what has left the packet is not spoken of',
    [{ items: [calendar], lines: 1 }, [maya], { calendar: undefined }],
    ['maya: This is Harbor Light.'],
  ],
  [
    'a guest whom the title names is not named again',
    [
      { items: [{ segment: 'calendar', key: 'calendar:lunch-with-sam' }], lines: 1 },
      [maya],
      {
        calendar: [
          anEvent('Lunch with Sam', 12, {
            attendees: ['Sam Hill', 'Ana'].map((name) => ({
              name,
              self: false,
              status: 'accepted',
            })),
          }),
        ],
      },
    ],
    ['maya: Your calendar says Lunch with Sam in twelve minutes, with Ana.'],
  ],
  [
    'nobody remarks on a question to the listener',
    [
      { intro: true, lines: 4 },
      [maya, leo],
      {
        tracker: {
          ...{ lines: [], ids: ['a'], asks: ['a'], about: ['electric bill'] },
          spoken: ['Did you pay the electric bill?'],
        },
      },
    ],
    ['maya: Did you pay the electric bill?', 'leo: Up next, Paper Boats by Nia Oak.'],
  ],
  [
    'a reminder that is late says what it was for',
    [
      { items: [{ segment: 'reminders', key: 'reminders:r' }], lines: 1 },
      [maya],
      { reminders: [{ id: 'r', text: 'Call the plumber.', at: morning - 50 * 60_000 }] },
    ],
    ['maya: In case it slipped by, you wanted to call the plumber fifty minutes ago.'],
  ],
  [
    'a day that is over has no forecast',
    [
      { items: [weather], lines: 1 },
      [maya],
      {
        now: { ...packet.now, partOfDay: 'evening' },
        weather: {
          ...packet.weather,
          precipitationChance: 80,
          high: 70,
          low: 50,
        } as BreakPacket['weather'],
      },
    ],
    ['maya: Weather for Lisbon: overcast, 61 degrees.'],
  ],
  [
    'what was said of a meeting an hour ago is not said again',
    [
      { items: [calendar], lines: 1 },
      [maya],
      {
        dossiers: [
          { key: 'calendar:standup', about: 'Bring the plan.' },
        ] as BreakPacket['dossiers'],
        recentBreaks: [aBreak(60, [], [{ hostId: 'maya', text: 'Bring the plan.' }])],
      },
    ],
    ['maya: Your calendar says Standup in twelve minutes.'],
  ],
  [
    'heads-ups come first',
    [
      { items: [weather, { segment: 'headsUp', key: 'headsup:cancelled:a' }], lines: 2 },
      [maya, leo],
      {
        headsUps: [
          { id: 'cancelled:a', say: 'Quick heads-up: lunch is off.' },
        ] as BreakPacket['headsUps'],
      },
    ],
    ['maya: Quick heads-up: lunch is off.', 'leo: Weather for Lisbon: overcast, 61 degrees.'],
  ],
])('%s', (_, given, lines) => {
  // The mark {TIME} is expected unfilled: the script carries it as it is, and the time is put in
  // later.
  expect(write(...given)).toEqual(lines);
});

// Turn 9 lies beyond the four lines of the plan and must still give a line, here the same one as
// turn 1. Leo gets the calendar and the intro, the pieces that fall to the second of two hosts.
test('a host without a brain has a line for each of its turns', () => {
  const plan = aPlan({ items: [calendar, weather], outro: true, intro: true, lines: 4 });
  const line = (turn: number) =>
    scriptedLineFor(aStation(), [maya, leo], leo, plan, packet, turn, { rand: () => 0 });
  expect([line(1), line(3), line(9)]).toEqual([
    'On your calendar: Standup in twelve minutes.',
    'Enough talking. This is Paper Boats, by Nia Oak.',
    'On your calendar: Standup in twelve minutes.',
  ]);
});

test('openings heard lately are avoided while there are others', () => {
  // The random function returns 0, so pick takes the first template that its filters leave. An
  // empty list still makes a break, only one without lines, and then nothing counts as heard.
  const heard = (texts: string[]) =>
    new PhrasePicker(
      () => 0,
      [
        aBreak(
          5,
          [],
          texts.map((text) => ({ hostId: 'maya', text })),
        ),
      ],
    );
  const values = { song: 'Slow Tide', artist: 'The Lanterns' };
  // "That was fun." contains "that was", the opening words by which a template starting that way
  // is recognised, so such a template is passed over even though its song is new.
  expect(heard(['That was fun.']).pick(outroLines, values)).toBe(
    'The Lanterns there, with Slow Tide.',
  );
  const sun = { song: 'Here Comes the Sun', artist: 'The Beatles' };
  // "Here’s" and "Here Comes the Sun" share the word "here", which has the four letters that
  // stutters looks for. The first template is dropped although luck 0 would have taken it.
  expect(heard([]).pick(['Here’s {song}.', 'Next, {song}.'], sun)).toBe(
    'Next, Here Comes the Sun.',
  );
  const only = ['That was {song}.'];
  // With a single template that was heard lately, fresh is empty and pick falls back to the smooth
  // list: repeating an opening is better than silence.
  expect(heard(['That was fun.']).pick(only, values)).toBe('That was Slow Tide.');
  // The artist's name ends in a full stop and so does the template; pick turns the two dots into
  // one.
  expect(heard([]).pick(only, { song: 'Supernature by M.I.A.' })).toBe(
    'That was Supernature by M.I.A.',
  );
});

test('a joke of hours ago waits until the others had their turn', () => {
  const joke = { hostId: 'maya', text: 'The plant likes it.' };
  // Breaks are listed newest first, so index 11 puts the joke in the oldest of the twelve.
  const evening = Array.from({ length: 12 }, (_, i) => aBreak(i, [], i === 11 ? [joke] : []));
  const picker = new PhrasePicker(() => 0, evening);
  const jokes = [joke.text, 'No contests here.', 'Sit anywhere.'];
  // The first two picks go to the lines that were not said yet. By the third all have been said,
  // and longestAgo sorts them by where they last occur: the joke stands first, the older half of
  // three is rounded up to two, and luck 0 takes the first of those.
  expect(jokes.map(() => picker.pick(jokes))).toEqual([jokes[1], jokes[2], jokes[0]]);
});

test('whatever is planned, no gap and no template is ever heard', () => {
  // Values chosen to break a sentence: a missing artist, a title that starts with dots and ends
  // its question with "?!", a featured guest, a temperature below zero, a subject with "Re:" and a
  // note with curly brackets of its own.
  const full = {
    ...packet,
    email: [
      { id: 'm', from: 'ana@harbor.example', subject: 'Re: The lease' },
    ] as BreakPacket['email'],
    news: [{ id: 'news:a', title: 'Bridge reopens.', source: 'Post' }] as BreakPacket['news'],
    reminders: [{ id: 'r', text: 'Call Ana.', at: morning }],
    lifeEvents: [
      { id: 'l', title: 'Ana’s birthday', date: '2025-03-01', yearly: true },
      { id: 'k', title: 'Moving day', date: '2026-03-04', yearly: false },
    ],
    notes: ['Bring the {good} umbrella', 'Your Notion page "Home" says: Shop: milk; eggs; tea'],
    songBefore: song('Untitled', ''),
    songAfter: song('...Is It You?! - Live at Home', 'Nia Oak feat. Dusk'),
    weather: { condition: 'heavy snow', temperature: -1, place: 'Oslo' } as BreakPacket['weather'],
  };
  // Every fifth seed gives an opening and every third has no earlier break, so the 200 runs cover
  // both kinds with and without a recent rundown. Planner and writer draw from the same random
  // function.
  const said = Array.from({ length: 200 }, (_, seed) => {
    const rand = seeded(seed);
    const kind = seed % 5 ? 'regular' : 'opening';
    const recent = seed % 3 ? [aBreak(20, ['rundown'])] : [];
    const plan = planBreak(aStation(), full, recent, { kind, now: morning, rand });
    return scriptedBreak(aStation(), [maya, leo], plan, full, { rand }).map(({ text }) => text);
  }).flat();
  // Looks for unfilled values and templates, double spaces, a space before punctuation, "by",
  // "with" or "from" with nothing after it, doubled punctuation, a minus sign before a number, "1
  // degrees", and leftovers of the song title. {TIME} is let through as the mark for the time, and
  // {good} because it is the listener's own text, which must not be taken for a gap. Comparing
  // with an empty list shows the faulty sentences themselves when it fails.
  const odd = said.filter((text) =>
    /undefined|NaN|\{(?!TIME|good)| {2}| [,.!?]|(?:^|\b)(?:by|with|from)[.,]|[.!?][.,!?]|-\d|\b1 degrees|feat|Live/.test(
      text,
    ),
  );
  expect(odd).toEqual([]);
});

// Runs once with a host alone, who gets asides, and once with a partner, who makes remarks. An
// energy of 1 brings in the mellow lines if the partner's humor is below 4.
test.each([[[maya]], [[maya, aHost('Jules', { energy: 1 })]]])(
  'a station with only its songs to talk about says nothing twice within an hour',
  (hosts) => {
    const rand = seeded(5);
    const aired: BreakRecord[] = [];
    // Twenty breaks nine minutes apart, in which the song announced in one is the song just played
    // in the next. Only titles change, so any other variety has to come from the templates.
    for (let i = 0; i < 20; i++) {
      const now = morning + i * 9 * 60_000;
      const given = aPacket({
        recentBreaks: [...aired],
        songBefore: song(`Song ${i}`),
        songAfter: song(`Song ${i + 1}`),
      });
      const plan = planBreak(aStation(), given, aired, { now, rand, hostCount: hosts.length });
      const lines = scriptedBreak(aStation(), hosts, plan, given, { rand });
      // Six breaks at nine minutes reach back 54 minutes, which is the hour in the title.
      const lately = aired.slice(0, 6).flatMap((record) => record.lines.map(({ text }) => text));
      const texts = lines.map(({ text }) => text);
      // A line is compared with those breaks and also with the lines before it in its own break.
      expect(texts.filter((text, at) => [...lately, ...texts.slice(0, at)].includes(text))).toEqual(
        [],
      );
      // Added in front, because the newest break has to come first both for the slice above and
      // for PhrasePicker. The time is overwritten with that of this round.
      aired.unshift({ ...aBreak(0, breakTopics(plan), lines), at: now });
    }
  },
);

// In the first note "(oat)" is removed, "Shopping" becomes the label in lower case, and "More
// below." is dropped as a second sentence. Three entries are left: two are told and 3 - 2 = 1 is
// counted as "one more". Without a label the capital stays, as in "Book the ferry". A body that is
// only a bracket leaves no entries, and a note without the Notion opening does not match, so both
// give undefined.
test.each([
  [
    'Your Notion page "Home", edited Mar 1, 2026, says: Shopping: milk (oat); eggs; tea. More below.',
    { page: 'Home', what: 'shopping: milk and eggs, plus one more' },
  ],
  ['Your Notion page "Trip" says: Book the ferry', { page: 'Trip', what: 'Book the ferry' }],
  ['Your Notion page "Empty" says: (nothing)', undefined],
  ['Water the plants', undefined],
])('the gist of %s', (note, gist) => {
  expect(notionPageGist(note)).toEqual(gist);
});
