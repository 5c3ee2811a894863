/*
 * Handles what the listener's words ask for before a brain is involved, and returns it as a
 * `CallPrep`. A request about the music's focus comes first and ends the work, with or without a
 * brain. Otherwise a brain gets an empty prep and does the rest with its tools, while without one
 * `followWords` acts on the words and the results become scripted lines.
 */
import type { Station } from '@/core/db';
import { type MemoryOutcome, memoryConfirmation, noteListenerWords } from '@/core/memory';
import { songOnOfflineDeviceText } from '@/core/player';
import {
  type Effect,
  type FocusOutcome,
  focusLine,
  focusPrompt,
  followWords,
  handleFocusRequest,
  isVagueRequest,
  type NotionWrite,
  notionSpokenLine,
  otherSongsLine,
  PhrasePicker,
  parseSongRequest,
  queuedSongs,
  type SongRequestResult,
} from '@/core/radio';
import type { CallMode } from './persona';
import type { CallDeps } from './types';

/** What was done before any brain thinks. */
export interface CallPrep {
  /** For the brain: what just happened, and what to do about it. */
  facts: string[];
  /**
   * Instructions for the brain's answer; they go with `facts`.
   */
  tasks: string[];
  /** What a host says when no brain answers. */
  scripted: string[];
  focus?: FocusOutcome;
  memory?: MemoryOutcome;
  action?: Effect;
}

/**
 * With songs queued it gives "You got it. "Harbor Lights" by Test Band plays right after this
 * call."; in a chat it says "next" instead.
 */
function songLine(request: SongRequestResult, mode: CallMode): string {
  const { query, offline } = request;
  const [first, ...later] = queuedSongs(request).map(
    ({ title, artist }) => `"${title}"${artist && ` by ${artist}`}`,
  );
  if (first) {
    const then = later.map((song) => `, then ${song}`).join('');
    const plays = `${first} plays ${mode === 'voice' ? 'right after this call' : 'next'}${then}`;
    // `trim` removes the space that is left when there is no line about other songs.
    return `You got it. ${plays}. ${otherSongsLine(request)}`.trim();
  }
  if (offline) return songOnOfflineDeviceText(offline);
  return `I looked for ${query}, but it is not in your music, sorry.`;
}

/** Does what needs no brain; without one, all that the listener's words plainly ask. */
export async function beforeBrain(
  said: string,
  {
    station,
    mode,
    deps,
    hasBrain,
    signal,
  }: { station: Station; mode: CallMode; deps: CallDeps; hasBrain: boolean; signal?: AbortSignal },
): Promise<CallPrep> {
  const prep: CallPrep = { facts: [], tasks: [], scripted: [] };
  // The listener, who waits for an answer, needn't wait for the diary.
  void noteListenerWords(said);

  const onAir = deps.isOnAir(station.id);
  const handleFocus =
    deps.focus ?? ((words: string) => handleFocusRequest(words, station, { onAir }));
  // A focus request that fails counts as none, so the words still reach the brain or the rules.
  const focus = await handleFocus(said).catch(() => undefined);
  if (focus) {
    return {
      ...prep,
      focus,
      facts: [focusPrompt(focus)],
      tasks: ['Answer about the music as WHAT JUST HAPPENED says, in a few words.'],
      scripted: [focusLine(focus)],
    };
  }
  // Stops here so that a song or note isn't handled twice, once by the rules and once by the
  // brain's tools.
  if (hasBrain) return prep;

  const requestSong = async (words: string) => {
    const song = parseSongRequest(words);
    // Words that name no song, or only a vague one, must not start a search.
    return song && !isVagueRequest(song.query) ? deps.requestSong(words) : undefined;
  };
  const done = await followWords(said, { station, requestSong, signal });
  const { memory, request, notion, action } = done;
  // Each part is undefined when nothing of its kind was done, and drops out.
  const scripted = [
    memory && memoryConfirmation(memory),
    request && songLine(request, mode),
    notion && notionLine(notion),
  ].filter((line) => line !== undefined);
  return { ...prep, memory, action, scripted };
}

function notionLine(write: NotionWrite): string {
  const picker = new PhrasePicker(Math.random);
  return notionSpokenLine(write, (templates, values) => picker.pick(templates, values));
}
