import type { SongTags } from '@/core/music';

export type ScannerPlatform = 'android' | 'desktop' | 'web';

/** "prompt": not asked yet. "blocked": only the phone's settings can give it back. */
export type MusicAccess = 'granted' | 'prompt' | 'denied' | 'blocked';

type KnownTags = Partial<Omit<SongTags, 'durationMs'>>;

/** One file as a scanner reports it. */
export interface ScannedSong extends KnownTags {
  /** "<platform>:<root>/<path>", or "android:<media id>". */
  ref: string;
  /** For display and for folder choices. */
  folder: string;
  name: string;
  path: string;
  size: number;
  mime: string;
  /** 0 when the listing lacks it. */
  modifiedAt: number;
  durationMs: number;
  /** "music" unless the phone says that it is something else. */
  kind: string;
  needsTags?: boolean;
  /** Songs of one album share the cover that the phone keeps for it. */
  albumKey?: string;
}

export interface MusicRoot {
  id: string;
  label: string;
}

export interface ScanGaps {
  /** Refs of files, and beginnings of refs that end in "/", which could not be read. */
  unreachable: string[];
  /** Labels of roots that were out of reach as a whole. */
  missing: string[];
}

export interface UnsupportedFiles {
  /** The root's id. */
  folder: string;
  ext: string;
  count: number;
}

export interface ScanReport {
  songs: ScannedSong[];
  gaps: ScanGaps;
  unsupported: UnsupportedFiles[];
}

/** Lists the music files of this very device and opens them where they are. */
export interface MusicScanner {
  readonly platform: ScannerPlatform;
  access(): Promise<MusicAccess>;
  requestAccess(): Promise<MusicAccess>;
  scan(): Promise<ScannedSong[]>;
  /** The same list, and what failed to be read. */
  scanFull?(): Promise<ScanReport>;
  readTags?(song: ScannedSong): Promise<ScannedSong>;
  /** An address the player can open. */
  url(ref: string): Promise<string>;
  /** The file behind a ref is another one now. */
  forget?(ref: string): void;
  artwork?(song: ScannedSong): Promise<Blob | undefined>;
  openSettings?(): Promise<void>;
  roots?(): Promise<MusicRoot[]>;
  addRoot?(path?: string): Promise<MusicRoot | undefined>;
  removeRoot?(id: string): Promise<void>;
  relocateRoot?(id: string): Promise<MusicRoot | undefined>;
  suggestedRoot?(): Promise<string | undefined>;
}

export const noGaps = (): ScanGaps => ({ unreachable: [], missing: [] });
