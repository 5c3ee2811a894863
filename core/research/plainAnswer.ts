import {
  andList,
  capitalized,
  dayKey,
  dayMs,
  eventPhrase,
  fullDate,
  spokenClock,
  weatherSentence,
} from '@/core/text';
import type { AnswerPacket } from './askable';

type Answer = { answer: string; source: string } | undefined;

/** A host is spoken to by any name: "Hey Jules, …", "Maya, …". */
const name = "[\\p{L}'’-]+";
const asks = (source: string) =>
  new RegExp(
    `^(?:(?:(?:hey|hi|ok|okay) ${name}|${name}(?=,)|so|hey|hi|ok|okay|and|well|please|(?:can|could) you tell me)[\\s,]+){0,4}(?:${source})(?:\\s+(?:please|then|now|right now))?[\\s?!.]*$`,
    'iu',
  );
const is = "(?:['’]?s| is| are)";
const day = '(?: for)?(?: (today|tomorrow))?';
const otherDay = /\b(?:tomorrow|(?:mon|tues|wednes|thurs|fri|satur|sun)day|weekend|next week)\b/i;

/** "My coffee is cold" and "how hot is the oven" are not about the weather. */
const weatherQuestion = asks(
  [
    `(?:(?:what|how)${is}|tell me(?: about)?|give me) (?:the|our|today['’]?s) (?:weather|forecast|temperature)(?: .{0,24})?`,
    '(?:the )?(?:weather|forecast)(?: today| outside)?',
    `.*\\b(?:is|will) it (?:still |going to |gonna )?(?:be |get )?(?:rain(?:ing)?|snow(?:ing)?|cold|warm|hot|sunny)\\b.*`,
    '(?:(?:is|will) there (?:be )?(?:any )?|any )(?:rain|snow)\\b.*',
    '.*\\bumbrella\\b.*',
    '(?:how (?:cold|warm|hot)|how many degrees|what temperature) is it.*',
  ].join('|'),
);

/** Whether the listener wants to know how the weather is, now or later today. */
export const asksForWeather = (said: string): boolean =>
  weatherQuestion.test(said.trim()) && !otherDay.test(said);

const asksForRain = /\b(?:rain|snow|umbrella)/i;

/** The sentence of the weather names only rain that is likely; who asks for it wants to know. */
export function weatherAnswer(said: string, weather: NonNullable<AnswerPacket['weather']>): string {
  const told = weatherSentence(weather);
  const { precipitationChance: chance } = weather;
  const isOpen = chance !== undefined && asksForRain.test(said) && !told.includes('percent');
  return `it's ${told}.${isOpen ? ` The chance of rain is ${chance} percent.` : ''}`;
}

function weatherNow(said: string, { weather }: AnswerPacket): Answer {
  if (!weather) return undefined;
  return { answer: capitalized(weatherAnswer(said, weather)), source: 'The weather' };
}

const atMost = 3;

function dayAhead(said: string, { calendar }: AnswerPacket, now: number): Answer {
  if (!calendar) return undefined;
  const isTomorrow = /\btomorrow\b/i.test(said);
  const asked = dayKey(now + (isTomorrow ? dayMs : 0));
  const events = calendar.filter(
    ({ start, end = start + 1, allDay }) =>
      end > now && (dayKey(start) === asked || (allDay && start < now && !isTomorrow)),
  );
  const named = andList(events.slice(0, atMost).map((event) => eventPhrase(event, now)));
  const more = events.length > atMost ? `, and ${events.length - atMost} more` : '';
  const when = isTomorrow ? 'tomorrow' : 'for the rest of today';
  const answer = named ? `You have ${named}${more}.` : `There's nothing on your calendar ${when}.`;
  return { answer, source: 'The calendar' };
}

function headlines(_: string, { news = [] }: AnswerPacket): Answer {
  const told = news
    .slice(0, 2)
    .map(({ title, source }) => `From ${source}: ${title}${/[.?!]$/.test(title) ? '' : '.'}`);
  return told.length > 0 ? { answer: told.join(' '), source: 'The news' } : undefined;
}

/** Whole questions only: "when is the budget meeting" is about one event. */
const questions: [RegExp, (said: string, packet: AnswerPacket, now: number) => Answer][] = [
  [
    asks(
      `what(?:${is}| do i have)(?: happening| going on| on| up| planned)*(?: (?:my|the) (?:calendar|schedule|agenda|day|plate))?${day}|how${is} my day(?: looking)?${day}|do i have (?:anything|something|any (?:meetings|plans|appointments))(?: on| planned)?${day}|what${is} (?:next|coming up)(?: on my (?:calendar|schedule))?${day}`,
    ),
    dayAhead,
  ],
  [
    asks(
      `(?:what${is}|tell me|read me|any|is there any|are there any)(?: (?:on|in|new|the|latest|big|today['’]?s))* (?:news|headlines)(?: today)?`,
    ),
    headlines,
  ],
  [
    asks(`what time is it|what${is} the time`),
    (_, __, now) => ({ answer: `It's ${spokenClock(now)}.`, source: 'The clock' }),
  ],
  [
    asks(`what(?: day|${is} the date)(?: is it)?(?: today)?`),
    (_, __, now) => ({ answer: `It's ${fullDate(now)}.`, source: 'The clock' }),
  ],
];

/** What any host knows without looking it up: the weather, the day, the news and the time. */
export const plainAnswer = (said: string, packet: AnswerPacket, now: number): Answer =>
  asksForWeather(said)
    ? weatherNow(said, packet)
    : questions.find(([question]) => question.test(said.trim()))?.[1](said, packet, now);
