import { audioExtensions, fileExtension } from '@/core/text';
import type { ScannedSong } from '../types';

/** "kind", "folder": no music. "duplicate": the library has it, which only a sync finds out. */
export type SkipReason = 'kind' | 'folder' | 'type' | 'short' | 'duplicate';

/** Why a file was left out, so that it isn't read again. */
export interface SkipRecord {
  /** The file's signature then: another one, and the record counts no more. */
  sig: string;
  why: 'short' | 'duplicate';
  /** The ref of the song that it is a copy of: without that one it would be missed. */
  of?: string;
  /** The version of the rules that decided it. */
  v: number;
}

export type SkipRecords = Record<string, SkipRecord>;

const audioEndings: ReadonlySet<string> = new Set(audioExtensions);
export const hasAudioName = (name: string): boolean => audioEndings.has(fileExtension(name));

export const skipRules = 3;
const shortestSongMs = 30_000;

const soundFolder =
  /(^|\/)(\.[^/]*|(ringtone|notification|alarm|ui sound|recording|call ?recording|voice ?note|voice ?memo|podcast|audiobook)s?|call ?rec|voice ?recorder|sound ?recorder|whatsapp voice notes|whatsapp audio|telegram audio)(\/|$)/i;

export function skipReason(
  song: Pick<ScannedSong, 'kind' | 'folder' | 'name' | 'mime' | 'durationMs'>,
): SkipReason | undefined {
  if (song.kind && song.kind !== 'music') return 'kind';
  if (soundFolder.test(song.folder)) return 'folder';
  if (!hasAudioName(song.name) && !song.mime.startsWith('audio/')) return 'type';
  return song.durationMs > 0 && song.durationMs < shortestSongMs ? 'short' : undefined;
}

export const scanSignature = ({ size, modifiedAt }: Pick<ScannedSong, 'size' | 'modifiedAt'>) =>
  `${size}:${modifiedAt}`;

/** Files that older rules found too short are measured again, where the way to measure has changed. */
export function pruneSkipped(skipped: SkipRecords): SkipRecords {
  const isOld = (ref: string, { why, v = 0 }: SkipRecord) =>
    why === 'short' &&
    ((v < 2 && /\.(wave?|aiff?|og[ga]|opus)$/i.test(ref)) ||
      (v < 3 && /\.(mp[23]|mpga|aac)$/i.test(ref)));
  return Object.fromEntries(Object.entries(skipped).filter(([ref, record]) => !isOld(ref, record)));
}
