/*
 * Checks the functions that turn text from outside into something fit to tell: feeds, headlines,
 * invitations, meeting links and the region for news. The inputs are mostly broken, doubly encoded
 * or oversized on purpose, and the expected values show what is dropped and what is kept.
 */
import { expect, it } from 'vitest';
import { textHash } from '@/core/text';
import { cleanDescription, cutOnWord, decodeEntities } from './description';
import { parseFeed } from './feed';
import { findMeetingLink } from './meetingLinks';
import { guessNewsRegion } from './regionGuess';

it('reads feeds of both kinds, broken ones too', () => {
  // Each item breaks in its own way: the second has no link and no readable date, the third has no
  // title and is dropped, and the last is never closed but still counts. Where the link is
  // missing, the id is the hash of the title.
  const rss = `<rss><channel><title>Daily &amp; Sunday</title>
    <item><title><![CDATA[One <i>big</i> thing]]></title><link>https://x.example/1</link>
      <pubDate>Thu, 05 Mar 2026 10:00:00 GMT</pubDate></item>
    <item><title>No link &#8211; no date</title><pubDate>soon</pubDate></item>
    <item><link>https://x.example/untitled</link></item>
    <item><title>Cut off</title>`;
  const source = 'Daily & Sunday';
  expect(parseFeed(rss)).toEqual([
    {
      id: `news:${textHash('https://x.example/1')}`,
      title: 'One big thing',
      source,
      url: 'https://x.example/1',
      at: Date.UTC(2026, 2, 5, 10),
    },
    { id: `news:${textHash('No link – no date')}`, title: 'No link – no date', source },
    { id: `news:${textHash('Cut off')}`, title: 'Cut off', source },
  ]);

  // The feed has no title of its own, and the title of its entry must not be taken for it, so the
  // fallback name is used. The address stands in an attribute and needs its "&amp;" decoded.
  const atom = `<feed><entry><title type="html">Two</title><link rel="alternate" href="https://x.example/2?a=1&amp;b=2"/>
    <updated>2026-03-05T10:00:00Z</updated></entry></feed>`;
  expect(parseFeed(atom, 'x.example')).toMatchObject([
    { title: 'Two', source: 'x.example', url: 'https://x.example/2?a=1&b=2' },
  ]);
});

// The second headline is encoded twice, so one round of decoding would leave "&eacute;" in it.
it.each([
  ['Caf&eacute; &Uuml;ber &lsquo;Noon&rsquo;', 'Café Über ‘Noon’'],
  ['Caf&amp;eacute; doesn&amp;#8217;t open', 'Café doesn’t open'],
])('the headline %s reads %s', (written, title) => {
  expect(parseFeed(`<item><title>${written}</title></item>`)[0]?.title).toBe(title);
});

// In descriptions a long dash becomes a comma and a space, which next to the written space makes
// two. The number 1114112 is 0x110000, one past the last code point, and stays as written, like
// zero and the unknown name.
it.each([
  ['one &mdash; two', 'one ,  two'],
  ['&#x1F3B6;&#0;&#1114112;&nope;', '🎶&#0;&#1114112;&nope;'],
])('%s decodes to %s', (text, decoded) => {
  expect(decodeEntities(text)).toBe(decoded);
});

// "Agenda:" goes because fewer than four words are left once its address is taken out. The block
// between the two marker lines goes before links are collected, so the Meet address is not in the
// list.
it('cleans an invitation down to what was written', () => {
  const { text, links } = cleanDescription(`Agenda: https://x.example/a.
-::~:~::~:~::-
Join with Google Meet
https://meet.google.com/abc
-::~:~::~:~::-
____________
<script>steal()</script>One < two
Passcode: 1234`);
  expect(text).toBe('One two');
  expect(links).toEqual([{ url: 'https://x.example/a' }]);
  // The limit of 400 falls inside the run of x, which starts after 300 characters, so the cut goes
  // back to the last whole word.
  expect(cutOnWord(`${'word '.repeat(60)}${'x'.repeat(200)}`, 400)).toBe(
    `${'word '.repeat(60).trim()}...`,
  );
});

// The cleaned text may hold 400 characters and the three dots, hence the bound of 410.
it.each(['a', '.', ' ', '<a', '+1'])('reads an invitation of nothing but %j in time', (part) => {
  // So long that a pattern that starts anew at every letter takes minutes.
  const { text } = cleanDescription(`<p>https://a${part.repeat(400_000)}b</p>`);
  expect(text?.length ?? 0).toBeLessThan(410);
});

// A registration page is no call, and neither is a call address that merely stands in the path of
// another host.
it.each([
  ['https://us02web.zoom.us/j/123?pwd=a', 'Zoom'],
  ['https://zoom.us/webinar/register/1', undefined],
  ['https://teams.microsoft.com/l/meetup-join/19', 'Microsoft Teams'],
  ['https://evil.example/https://meet.google.com/', undefined],
])('%s is a call on %s', (url, provider) => {
  expect(findMeetingLink('Room 4', `See ${url}`)?.provider).toBe(provider);
});

const dublin = { name: 'Dublin', lat: 53.35, lon: -6.26 };
const locales = ['en-US'];
// The place outweighs time zone and language, as Dublin with a New York clock shows. Lahore
// settles nothing, so en-GB decides, and Berlin with en-US likewise goes by the language. German
// locales leave the world news.
it.each([
  [{ place: dublin, timeZone: 'America/New_York', locales }, 'ie'],
  [{ place: { name: 'Belfast', lat: 54.6, lon: -5.9 } }, 'uk'],
  [{ place: { name: 'Lahore', lat: 31.5, lon: 74.3 }, locales: ['en-GB'] }, 'uk'],
  [{ timeZone: 'Europe/Dublin', locales }, 'ie'],
  [{ timeZone: 'America/Indiana/Knox' }, 'us'],
  [{ timeZone: 'Europe/Berlin', locales }, 'us'],
  [{ timeZone: 'Europe/Berlin', locales: ['de', 'de-DE'] }, 'world'],
])('%j reads the news of %s', (info, region) => {
  expect(guessNewsRegion(info)).toBe(region);
});
