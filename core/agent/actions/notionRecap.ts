/*
 * Sums up the day's breaks in a short text and sends it to Notion from nine in the evening, local
 * time. `sendNotionRecap` can be called as often as one likes: the stored record of the last
 * attempt decides whether a call sends anything.
 */
import { getKv, getSettings, putKv, recentBreaks, type SongSummary, type Station } from '@/core/db';
import { notionClient, serverClient } from '@/core/server';
import { dayKey, dayStart, hourMs } from '@/core/text';

const recapHour = 21;
const retryMs = hourMs;
const longest = 900;
const songsAtMost = 8;
const breaksAtMost = 300;

const recapKey = 'notion:recap';
/**
 * The last attempt, sent or failed; `done` tells which, and `at` starts the wait before a retry.
 */
interface LastRecap {
  day: string;
  done: boolean;
  at: number;
}

const songName = ({ title, artist }: SongSummary) => (artist ? `${title} by ${artist}` : title);

/** The day on air in a few lines; nothing when nobody talked. */
async function notionRecapText(
  station: Pick<Station, 'id' | 'name'>,
  now = Date.now(),
): Promise<string | undefined> {
  const today = (await recentBreaks(station.id, breaksAtMost)).filter(
    ({ at }) => at >= dayStart(now),
  );
  if (today.length === 0) return undefined;
  // The set keeps the first mention of each name, so a song that ends one break and begins the
  // next counts once.
  const songs = [
    ...new Set(
      today.flatMap(({ songBefore, songAfter }) =>
        [songBefore, songAfter].flatMap((song) => (song ? songName(song) : [])),
      ),
    ),
  ];
  // With ten songs, eight are named and ", and 2 more" follows.
  const more = songs.length > songsAtMost ? `, and ${songs.length - songsAtMost} more` : '';
  const named = songs.slice(0, songsAtMost).join('; ');
  const count = `${today.length} break${today.length === 1 ? '' : 's'}`;
  const told = named && ` Songs the hosts talked about: ${named}${more}.`;
  return `Today on ${station.name}: ${count}.${told}`.slice(0, longest);
}

/** Sends the day's recap to the listener's Notion page, once each evening. */
export async function sendNotionRecap(station: Station, now = Date.now()): Promise<void> {
  if (new Date(now).getHours() < recapHour || !serverClient.ready) return;
  if (!(await getSettings()).connections.notion?.connected) return;
  const day = dayKey(now);
  const last = (await getKv<LastRecap>(recapKey))?.value;
  // A record of another day never holds back today's recap.
  if (last?.day === day && (last.done || now - last.at < retryMs)) return;
  const text = await notionRecapText(station, now);
  // Nothing is stored here, so a break later in the evening can still bring a recap.
  if (!text) return;
  // `recap_done` counts as success, which ends the day's attempts. A rejected call becomes false
  // instead of throwing, so the attempt is still recorded and the next waits an hour.
  const done = await notionClient.recap(day, text).then(
    ({ ok, code }) => ok || code === 'recap_done',
    () => false,
  );
  await putKv<LastRecap>(recapKey, { day, done, at: now });
}
