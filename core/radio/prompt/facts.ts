/*
 * Builds the two blocks of text that tell a brain what it knows: the facts of this break and a
 * short reminder of recent ones. factsBlock goes through the plan and the packet and puts each
 * piece on lines of its own, leaving out whatever has nothing to say. The smaller functions return
 * an empty string for that case, which the final filter removes. Plan and packet are only read
 * here, so the order of the array is the order in the prompt.
 */
import type { Host, SongSummary, Station } from '@/core/db';
import { listBlock, memoryBlock, memoryNoteLine } from '@/core/memory';
import { songOnOfflineDeviceText } from '@/core/player';
import { partOfDayWords } from '@/core/text';
import { quickAnswersHeading } from '../outcomes/actionLine';
import { notionFact } from '../outcomes/notion';
import { otherSongsLine, queuedSongs } from '../outcomes/songRequest';
import { taggedListLines } from '../parse/listTags';
import { focusFact, focusPrompt } from '../plan/focusTexts';
import { requestIsNext } from '../plan/planBreak';
import { plainTitle, spokenArtist } from '../plan/songNames';
import type { BreakPacket, BreakPlan } from '../types';
import { segmentFacts } from './segmentFacts';

function songLabel(song: Pick<SongSummary, 'title' | 'artist'>): string {
  // An empty artist makes the && give an empty string, so the label is then just the quoted title.
  // Runs of whitespace become one space, which keeps a label on a single line of the block.
  const artist = spokenArtist(song);
  // A radio stream names its songs itself, with line breaks where it likes.
  return `"${plainTitle(song)}"${artist && ` by ${artist}`}`.replace(/\s+/g, ' ');
}

function requestFact(plan: BreakPlan, packet: BreakPacket): string {
  const { request, kind } = plan;
  if (!request) return '';
  const from =
    plan.requestFrom === 'app' ? "from the listener's AI assistant" : 'from the listener';
  if (request.found) {
    const callIn = kind === 'callin';
    // The place must agree with the rest of the block: when the request is the next song,
    // factsBlock leaves out UP NEXT, so that the song isn't announced twice.
    const place = requestIsNext(plan, packet)
      ? 'in the last line, as the next song'
      : callIn
        ? 'in your answer to the call'
        : 'at the end of the break';
    const songs = queuedSongs(request).map(songLabel);
    // The wording follows the number of queued songs: two songs give "They play in this order" and
    // "Name each ONCE", a single one gives "It plays" and "Name it ONCE".
    const [plays, each] =
      songs.length > 1 ? ['They play in this order', 'each'] : ['It plays', 'it'];
    const others = otherSongsLine(request);
    return `SONG REQUEST ${from}: ${songs.join(', then ')}. ${plays} ${
      callIn ? 'after the song that is on now' : 'right after this break'
    }. Name ${each} ONCE in the whole break, ${place}; never name it twice.${
      others && ` They asked for more, so say plainly: "${others}"`
    }`;
  }
  // Not found has two cases. A song on an offline device is explained with that device's name;
  // otherwise the listener hears that it isn't in the library.
  return request.offline
    ? `SONG REQUEST ${from}: "${request.query}". It is only on ${request.offline}, another of the listener's devices, which is offline right now, so it cannot play. Say so plainly, like: "${songOnOfflineDeviceText(request.offline)}"`
    : `SONG REQUEST ${from}: "${request.query}". It is NOT in their music library, so it cannot play. Say so kindly; they can add it to their library.`;
}

function listenerFact({ listener }: BreakPacket): string {
  // The parts are joined with ". " and closed with a full stop, so the one that may end "about" is
  // cut first. Robin, "Runs a bakery." and sailing give "LISTENER: call them Robin. Runs a bakery.
  // Interests: sailing."
  const known = [
    listener.callMe && `call them ${listener.callMe}`,
    listener.about.trim().replace(/\.$/, ''),
    listener.interests.length && `Interests: ${listener.interests.join(', ')}`,
  ].filter(Boolean);
  return known.length ? `LISTENER: ${known.join('. ')}.` : '';
}

const videoHidden =
  'YOUTUBE VIDEO HIDDEN: the listener hid the video, so their YouTube songs wait while other songs play. You may say so once, briefly and warmly; never blame or nag.';

/** Everything a brain may tell in one break; what is not in here, it must not say. */
export function factsBlock(plan: BreakPlan, packet: BreakPacket, station: Station): string {
  const { songBefore, songAfter, now, tracker, listAnswers } = packet;
  // In these two kinds the hosts speak over the music, so songBefore is told as the song playing
  // now.
  const talksOver = plan.kind === 'callin' || plan.kind === 'stream';
  const checked = plan.followUp?.found
    ? 'checked in their own calendar, email, notes and lookups'
    : 'it was looked for and not found';
  // Missing parts show up as false, undefined, 0 or an empty string, and the filter drops them
  // all, so no blank lines are left.
  return [
    `STATION: ${station.name}, ${station.frequency} FM.`,
    `NOW: ${now.weekday} ${partOfDayWords[now.partOfDay]}.`,
    listenerFact(packet),
    plan.outro && songBefore && `JUST PLAYED: ${songLabel(songBefore)}.`,
    plan.intro && songAfter && !requestIsNext(plan, packet) && `UP NEXT: ${songLabel(songAfter)}.`,
    talksOver && songBefore && `PLAYING NOW, quietly under your voices: ${songLabel(songBefore)}.`,
    requestFact(plan, packet),
    plan.focus && focusPrompt(plan.focus),
    notionFact(plan),
    memoryNoteLine(plan.memory),
    plan.action?.fact,
    plan.followUp && `ANSWER TO THE LISTENER'S QUESTION (${checked}): ${plan.followUp.answer}`,
    packet.youtubeHidden && videoHidden,
    focusFact(packet),
    ...segmentFacts(plan, packet, Date.parse(now.iso)),
    memoryBlock(packet.memory),
    tracker && listBlock({ lines: taggedListLines(tracker.lines) }),
    listAnswers?.lines.length && [quickAnswersHeading, ...listAnswers.lines].join('\n'),
  ]
    .filter(Boolean)
    .join('\n');
}

/** Two sentences a break are enough to keep hosts from repeating themselves. */
export function recentBreaksBlock(
  { recentBreaks }: Pick<BreakPacket, 'recentBreaks'>,
  hosts: readonly Pick<Host, 'id' | 'name'>[],
): string {
  // Splits at whitespace that follows a full stop, exclamation or question mark; the lookbehind
  // keeps the mark with its sentence, and "3.5" stays whole.
  const sentences = (text: string) => text.trim().split(/(?<=[.!?])\s+/);
  // A host who is no longer in the cast is quoted as "Host", and a long sentence is cut at 140
  // characters.
  const quote = (line: { hostId: string }, sentence = '') =>
    `${hosts.find(({ id }) => id === line.hostId)?.name ?? 'Host'}: ${sentence.slice(0, 140)}`;
  const told = recentBreaks.slice(0, 3).flatMap(({ lines }) => {
    const [first] = lines;
    // A break of one line is quoted once, by its first sentence. With "Here we go! That was
    // something." and "Sure was. Now, some jazz." the quotes are "Here we go!" and "Now, some
    // jazz."
    const last = lines.length > 1 ? lines.at(-1) : undefined;
    return [
      ...(first ? [quote(first, sentences(first.text)[0])] : []),
      ...(last ? [quote(last, sentences(last.text).at(-1))] : []),
    ];
  });
  return told.join('\n') || '(none yet: this is the first break of the show)';
}
