/*
 * Turns a break plan into lines. Template lines are returned as they come; lines from a brain,
 * whether written as one script or in turns, then pass a last check that the next song is named.
 */
import { askBrain, type BrainRequest } from '@/core/brains';
import { noLinesError, parseScript } from '../parse/parseScript';
import { joinTexts } from '../plan/sentences';
import { hereIs, namesSong } from '../plan/songNames';
import { wordsPerLine } from '../prompt/hostProfile';
import { scriptPrompt } from '../prompt/scriptPrompt';
import { scriptedBreak } from '../script/scriptedBreak';
import type { BreakLine, BreakPacket, BreakPlan, WriteMode } from '../types';
import { restrain } from './restrain';
import { brainOfHost, type WriteOptions, writeModeFor } from './writeModes';
import { writeTurns } from './writeTurns';

/** The music starts on the last words, so they must say what starts. */
function ensureNextSongNamed(
  lines: BreakLine[],
  { intro }: BreakPlan,
  { songAfter }: BreakPacket,
): BreakLine[] {
  const last = lines.at(-1);
  // A mention in an earlier line is enough. Otherwise the last line grows: "Rain it is." becomes
  // "Rain it is. Here's Paper Boats."
  if (!last || !intro || !songAfter || lines.some(({ text }) => namesSong(text, songAfter))) {
    return lines;
  }
  return [...lines.slice(0, -1), { ...last, text: joinTexts(last.text, hereIs(songAfter)) }];
}

/**
 * At 40 words a line, 4 lines get 120 + 4 * 100 = 520 tokens; the cap takes over from 15 lines.
 */
const maxReplyTokens = ({ lines }: BreakPlan, words: number) =>
  Math.min(1600, 120 + lines * (2 * words + 20));

async function writeScript(options: WriteOptions): Promise<BreakLine[]> {
  const { station, hosts, brains, plan, packet, signal, timeoutMs } = options;
  const [host] = hosts;
  if (!host) throw new Error('No hosts');
  const { system, user } = scriptPrompt(station, hosts, plan, packet);
  const request: BrainRequest = {
    system,
    messages: [{ role: 'user', content: user }],
    json: true,
    maxTokens: maxReplyTokens(plan, wordsPerLine(station)),
  };
  // Both requests share this deadline, so a second one gets only the time that is left. A missing
  // or zero `timeoutMs` sets no limit here.
  const deadline = timeoutMs && Date.now() + timeoutMs;
  const ask = () =>
    askBrain(brainOfHost(host, brains), request, {
      signal,
      ...(deadline && { timeoutMs: Math.max(1, deadline - Date.now()) }),
    });
  const read = (reply: string) => {
    const lines: BreakLine[] = [];
    for (const line of parseScript(reply, hosts, plan.lines + 2, packet.tracker?.ids)) {
      // `lines` is both the result and what was said before, so a sentence repeated within one
      // reply is dropped too. A line with nothing left disappears, and the break may come out
      // shorter than planned.
      const text = restrain(line.text, lines, options);
      if (text) lines.push({ ...line, text });
    }
    if (!lines.length) throw new Error(`${host.name}'s brain repeats itself`);
    return lines;
  };

  const reply = await ask();
  try {
    return read(reply);
  } catch (error) {
    // Only an unreadable reply earns a second request. A brain that repeats itself, a failed
    // request or a cancelled break passes straight to the caller, and so does a second unreadable
    // reply.
    if (signal?.aborted || !(error instanceof Error) || error.message !== noLinesError) throw error;
    console.warn('[tembrel] unreadable script, asking the brain again:', reply.slice(0, 160));
    return read(await ask());
  }
}

/** Has a planned break written by whoever its hosts think with. */
export async function writeBreak(
  options: WriteOptions,
): Promise<{ mode: WriteMode; lines: BreakLine[] }> {
  const { station, hosts, brains, plan, packet, rand } = options;
  if (!hosts.length) throw new Error('No hosts');
  const mode = writeModeFor(hosts, brains);
  if (mode === 'builtin') {
    return { mode, lines: scriptedBreak(station, hosts, plan, packet, { rand }) };
  }
  const lines = await (mode === 'script' ? writeScript(options) : writeTurns(options));
  return { mode, lines: ensureNextSongNamed(lines, plan, packet) };
}
