import { type Peer, type Routes, startPeer } from './peer';
import { mp3 } from './songs';

const at = (hours: number): Date => new Date(Math.ceil(Date.now() / 3_600_000 + hours) * 3_600_000);
const icsTime = (date: Date): string => date.toISOString().replace(/[-:]|\.\d+/g, '');

/** A station that never ends, sent at the pace it plays. */
async function* radio(): AsyncGenerator<Uint8Array> {
  const second = mp3();
  for (let sent = 0; ; sent++) {
    // A few seconds ahead, as real stations fill a player's buffer.
    if (sent > 4) await new Promise((resolve) => setTimeout(resolve, 1000));
    yield second;
  }
}

/** The parts of the wide world that the radio reads: a stream, the news and a calendar. */
const outside: Routes = {
  'GET /radio.mp3': () => ({ headers: { 'Content-Type': 'audio/mpeg' }, stream: radio() }),
  'GET /news.xml': () => ({
    headers: { 'Content-Type': 'application/rss+xml' },
    body: `<?xml version="1.0"?><rss version="2.0"><channel><title>Bench News</title>${[
      'Harbour bridge opens after nine years',
      'Library extends its opening hours',
      'First frost expected tonight',
    ]
      .map(
        (title, i) =>
          `<item><title>${title}</title><link>https://news.example/${i}</link><guid>${i}</guid><pubDate>${at(-1 - i).toUTCString()}</pubDate></item>`,
      )
      .join('')}</channel></rss>`,
  }),
  'GET /calendar.ics': () => ({
    headers: { 'Content-Type': 'text/calendar' },
    body: [
      'BEGIN:VCALENDAR',
      'VERSION:2.0',
      'PRODID:-//Tembrel//Bench//EN',
      ...(
        [
          ['dentist', 'Dentist', 2],
          ['dinner', 'Dinner with Noor', 6],
        ] as const
      ).flatMap(([uid, title, hours]) => [
        'BEGIN:VEVENT',
        `UID:${uid}`,
        `DTSTAMP:${icsTime(at(0))}`,
        `DTSTART:${icsTime(at(hours))}`,
        `DTEND:${icsTime(at(hours + 1))}`,
        `SUMMARY:${title}`,
        'END:VEVENT',
      ]),
      'END:VCALENDAR',
    ].join('\r\n'),
  }),
};

export const startOutside = (port?: number): Promise<Peer> =>
  startPeer(outside, { port, cors: true });
