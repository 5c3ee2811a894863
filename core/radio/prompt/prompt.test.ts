/*
 * Pins the full text of the prompts by comparing them with files on disk, so that any change in
 * wording shows up as a difference. One rich packet feeds all cases; each plan then picks what the
 * prompt tells, and some replace parts of the packet. Four cases go through scriptPrompt, which
 * writes a whole break at once, and the last goes through turnPrompt and turnHistory, where one
 * host speaks at a time.
 */
import { expect, test } from 'vitest';
import {
  aBreak,
  aHost,
  anEvent,
  aPacket,
  aPlan,
  aStation,
  morning,
  openQuestion,
  song,
} from '../fixture';
import type { BreakPacket, BreakPlan } from '../types';
import { scriptPrompt } from './scriptPrompt';
import { turnHistory, turnPrompt } from './turnPrompt';

const minute = 60_000;
/**
 * The values exercise the profile: the space at the end of the personality has to be trimmed, and
 * "Here we go" is in the recent break below, so it is a catchphrase already heard.
 */
const maya = aHost('Maya', {
  tagline: 'Coffee first',
  personality: 'A sunny morning host who loves small wins. ',
  style: 'Warm and quick.',
  energy: 4,
  catchphrases: ['Rise and shine', 'Here we go', 'Hello, night owls'],
  topics: ['weather', 'good news'],
  avoid: ['politics'],
});
/**
 * Humor 5 reads as "very high", and a language other than English adds the sentence about what he
 * speaks.
 */
const leo = aHost('Leo', { humor: 5, language: 'de-DE' });
/**
 * Records here are tied to plan items by key. The dossiers carry the same keys as the news and
 * email items, the Dentist is left unplanned so it can appear as another event of the day, and the
 * host "gone" is not in the cast, so that line is quoted as "Host".
 */
const packet = aPacket({
  listener: {
    name: 'Robin Hale',
    callMe: 'Robin',
    about: 'Runs a bakery.',
    interests: ['sailing'],
    avoid: ['diets'],
  },
  songBefore: song('Slow Tide'),
  songAfter: song('Paper Boats', 'Nia Oak'),
  recentBreaks: [
    aBreak(
      30,
      [],
      [
        { hostId: 'maya', text: 'Here we go! That was something.' },
        { hostId: 'gone', text: 'Sure was. Now, some jazz.' },
      ],
    ),
  ],
  calendar: [
    anEvent('Standup', 12, {
      location: 'Room 4',
      attendees: [{ name: 'Ana', status: 'accepted' }],
    }),
    anEvent('Dentist', 200),
  ],
  weather: { place: 'Lisbon', condition: 'overcast', temperature: 61 } as BreakPacket['weather'],
  email: [
    { id: 'm', from: 'Ana <a@b.example>', subject: 'Lease', important: true, snippet: '', at: 0 },
  ] as BreakPacket['email'],
  news: [{ id: 'news:a', title: 'Bridge reopens', source: 'Harbor Post', url: '' }],
  reminders: [{ id: 'r', text: 'Call Ana', at: morning + 20 * minute }],
  lifeEvents: [{ id: 'l', title: 'Leo’s birthday', date: '2020-03-03', yearly: true }],
  headsUps: [
    {
      id: 'moved:s',
      kind: 'moved',
      fact: '"Lunch" moved from noon to 1 PM.',
      start: morning + 192 * minute,
      note: 'The room was taken.',
    },
  ] as BreakPacket['headsUps'],
  dossiers: [
    { key: 'news:a', by: 'ai', about: 'The old bridge opens on Friday.' },
    { key: 'email:m', by: 'ai', about: 'Ana wants the lease signed.' },
  ] as BreakPacket['dossiers'],
});
/**
 * The key has to match a record in the packet; for one that doesn't, the record lookups give no
 * text and the item silently tells nothing.
 */
const item = (segment: BreakPlan['items'][number]['segment'], key: string) => ({ segment, key });

/**
 * Each entry is a plan with optional packet fields. They are spread over the shared packet one
 * level deep, so a given field replaces the whole old value.
 */
const plans: Record<string, [plan: BreakPlan, over?: Partial<BreakPacket>]> = {
  rundown: [
    aPlan({
      kind: 'opening',
      rundown: true,
      lines: 6,
      intro: true,
      items: [
        item('headsUp', 'headsup:moved:s'),
        item('time', 'time'),
        item('calendar', 'calendar:standup'),
        item('reminders', 'reminders:r'),
        item('lifeEvents', 'lifeEvents:l'),
        item('weather', 'weather'),
        item('news', 'news:a'),
      ],
    }),
  ],
  'the listener’s day': [
    aPlan({
      lines: 4,
      outro: true,
      intro: true,
      items: [
        item('calendar', 'calendar:standup'),
        item('email', 'email:m'),
        item('news', 'news:a'),
      ],
    }),
    {
      memory: {
        facts: ['- You sail on Sundays (they told you, Mar 1)'],
        ids: ['c'],
        recently: [],
        quieter: [],
      },
      tracker: {
        lines: ['- DUE SOON: Electric bill.'],
        ids: ['bill'],
        spoken: [],
        asks: [],
        about: ['Electric bill'],
      },
      listAnswers: {
        lines: ['- "Batteries": they tapped Done. It is ticked off.'],
        ids: ['b'],
        spoken: [],
      },
      focus: { words: 'Nia Oak', names: ['Nia Oak'], scope: 'library', at: morning },
    },
  ],
  'a call-in with a song': [
    aPlan({
      kind: 'callin',
      callIn: 'Play Low Sun and add milk to my list',
      mix: 0,
      request: { query: 'low sun', found: song('Low Sun', '') },
      requestFrom: 'call',
      action: {
        kind: 'added',
        fact: 'YOUR LIST: added "milk". It is saved.',
        line: 'Added to Your list: milk.',
      },
      notion: {
        kind: 'note',
        text: 'Milk',
        from: 'call',
        ok: false,
        problem: 'I can’t see that page anymore',
      },
    }),
  ],
  'an answered question': [
    aPlan({
      kind: 'callin',
      callIn: 'When is the dentist?',
      followUp: { answer: 'At 1 PM.', found: true },
      focus: { from: 'listener', did: 'missing', query: 'polka' },
      memory: { op: 'remembered', text: 'You like polka', from: 'call' },
    }),
  ],
};

test.each(Object.entries(plans))('the prompt for %s', async (name, [plan, over]) => {
  // Only the rundown has two hosts, which covers the co-host profile and the two-host output
  // shape; the others show a host alone.
  const hosts = name === 'rundown' ? [maya, leo] : [maya];
  const { system, user } = scriptPrompt(aStation(), hosts, plan, { ...packet, ...over });
  // The file name comes from the case name, with each run of other characters turned into one
  // hyphen: "the listener’s day" is kept in the-listener-s-day.txt. Renaming a case therefore
  // points it at another file.
  const file = `./prompts/${name.replace(/\W+/g, '-')}.txt`;
  // The file comparison is asynchronous; without the await the test could end before a mismatch is
  // reported.
  await expect(`${system}\n\n=====\n\n${user}\n`).toMatchFileSnapshot(file);
});

test('the prompt for the last turn of a talk among hosts', async () => {
  // Adds the show brief, with an earlier line and an open question, which the shared packet
  // doesn't set here.
  const talk = {
    ...packet,
    showBrief: {
      history: [{ speaker: 'leo', name: 'Leo', text: 'I do.', audience: ['maya', 'leo'] }],
      question: openQuestion,
    },
  };
  // The time item asks for the clock time in the last line, and with intro set the hand-off to the
  // next song follows it. funFacts has no entry in the segment facts table, so it adds no fact of
  // its own.
  const plan = aPlan({
    items: [item('funFacts', 'fact:1'), item('time', 'time')],
    outro: true,
    intro: true,
  });
  // What Maya has already said in this break; it reaches Leo through the chat history.
  const lines = [{ hostId: 'maya', text: 'That was Slow Tide.' }];
  const { system, user } = turnPrompt(aStation(), [maya, leo], leo, plan, talk, 1);
  const chat = turnHistory(leo, [maya, leo], talk, lines).map(
    ({ role, content }) => `${role}: ${content}`,
  );
  // The chat goes between the system and user texts, so the snapshot covers all three parts of the
  // turn.
  await expect(
    `${system}\n\n=====\n\n${chat.join('\n')}\n\n=====\n\n${user}\n`,
  ).toMatchFileSnapshot('./prompts/last-turn.txt');
});
