import { isQuestionNotRequest, wordRegex } from '@/core/text';
import { afterSong, beforeSong, findVerb, isVagueRequest, songVerbs } from './requestWords';
import { plainWish, songText, trimmer } from './songText';

export interface SongWords {
  /** Without the words around the title. */
  query: string;
  /** All that was said behind "play": a title may begin or end like a request. */
  said: string;
  /** The same with its case and marks. */
  text: string;
}

const verbs = wordRegex(songVerbs, 'g');
const trim = trimmer(beforeSong, afterSong);
const preposition = /^(?:by|from) /;

/** The whole text counts where it has no "play". */
export function readSongWords(words: string): SongWords {
  const text = plainWish(words);
  const found = findVerb(text, verbs);
  const behind = found ? text.slice(found.index + found[0].length) : text;
  const query = songText(trim(behind)).replace(preposition, '');
  return { query, said: songText(behind), text: behind };
}

/** Nothing when the words do not ask to play something. */
export function parseSongRequest(words: string): SongWords | undefined {
  const song = readSongWords(words);
  const asks = findVerb(plainWish(words), verbs);
  return asks && !isQuestionNotRequest(words, song.query) ? song : undefined;
}

/** "Please", "Again" or "Happy" name their song only together with the artist. */
export const isEverydayTitle = (title: string): boolean => isVagueRequest(songText(trim(title)));
