import type { Track } from '@/core/db';
import { batches, createEmitter, nextTask, serial } from '@/core/flow';
import { ImportProgress, type ImportSnapshot, isStorageFull } from '@/core/text';
import { libraryTracks } from '../library/library';
import { withoutRemote } from '../library/remote';
import { SongIndex } from '../library/songIndex';
import { importAudioFile, importPlaylistFile } from './importFile';
import { type ImportItem, sortImportFiles } from './pickedFiles';

export interface ImportState {
  running: boolean;
  /** Audio files, as the counts that follow. */
  total: number;
  done: number;
  added: number;
  /** The library had them. */
  duplicates: number;
  failed: number;
  /** Playlist files that were imported. */
  playlists: number;
  /** The file last started. */
  current?: string;
  /** The device refused to store more. */
  storageFull?: true;
  /** The listener ended the run. */
  stopped?: true;
  activity?: ImportSnapshot;
}

const idle: ImportState = {
  running: false,
  total: 0,
  done: 0,
  added: 0,
  duplicates: 0,
  failed: 0,
  playlists: 0,
};

const readers = 2;
const songsAStep = 5000;

/** Brings picked files into the library, one run after another. */
export class ImportQueue {
  state = idle;
  private readonly events = createEmitter<{ progress: ImportState }>();
  readonly on = this.events.on;
  private readonly inTurn = serial();
  private progress?: ImportProgress;
  private stopAsked = false;

  /** Resolves to the run's last state; what fails is counted there. */
  import(items: readonly ImportItem[]): Promise<ImportState> {
    return this.inTurn(async () => {
      try {
        await this.run(items);
      } finally {
        const stopped = this.stopAsked;
        this.stopAsked = false;
        this.publish({ running: false, current: undefined, ...(stopped && { stopped }) });
        this.progress = undefined;
      }
      return this.state;
    });
  }

  /** Files that are being read are finished; no other is started. */
  stop(): void {
    if (!this.state.running || this.stopAsked) return;
    this.stopAsked = true;
    this.progress?.stopping();
    this.publish({});
  }

  private async run(items: readonly ImportItem[]): Promise<void> {
    const { audio, playlists } = sortImportFiles(items);
    this.progress = new ImportProgress(audio.length);
    this.state = idle;
    this.publish({ running: true, total: audio.length });
    // Else the browser may clear the songs away when the disk runs short. Some ask the listener
    // first, so nothing waits for the answer.
    globalThis.navigator?.storage?.persist?.().catch(() => false);

    const index = await indexOf(withoutRemote(await libraryTracks()));
    const files = audio.entries();
    const reader = async () => {
      while (!this.stopAsked && !this.state.storageFull) {
        const next = files.next();
        if (next.done) return;
        await this.importAudio(...next.value, index);
      }
    };
    await Promise.all(Array.from({ length: readers }, reader));
    for (const { file } of playlists) {
      if (this.stopAsked) return;
      await this.importPlaylist(file);
    }
  }

  private async importAudio(at: number, item: ImportItem, index: SongIndex): Promise<void> {
    const { file, path = '' } = item;
    const key = `${at}:${path || file.name}`;
    this.progress?.start(key, file.name, path.slice(0, Math.max(0, path.lastIndexOf('/'))));
    this.publish({ current: file.name });
    try {
      const track = await importAudioFile(item, index);
      this.progress?.finish(key, track ? 'added' : 'duplicate', track);
      this.count(track ? 'added' : 'duplicates');
    } catch (error) {
      console.warn('[tembrel] could not import', file.name, error);
      this.progress?.finish(key, 'failed');
      this.count('failed', isStorageFull(error) ? { storageFull: true } : {});
    }
  }

  private async importPlaylist(file: File): Promise<void> {
    try {
      await importPlaylistFile(file);
      this.publish({ playlists: this.state.playlists + 1 });
    } catch (error) {
      console.warn('[tembrel] playlist import failed', file.name, error);
    }
  }

  private count(outcome: 'added' | 'duplicates' | 'failed', more: Partial<ImportState> = {}): void {
    const { done } = this.state;
    this.publish({ done: done + 1, [outcome]: this.state[outcome] + 1, ...more });
  }

  private publish(change: Partial<ImportState>): void {
    this.state = { ...this.state, ...change, activity: this.progress?.snapshot() };
    this.events.emit('progress', this.state);
  }
}

/** In steps, between which the page answers: a large library takes a while. */
async function indexOf(tracks: readonly Track[]): Promise<SongIndex> {
  const index = new SongIndex();
  for (const some of batches(tracks, songsAStep)) {
    for (const track of some) index.add(track);
    await nextTask();
  }
  return index;
}

export const importQueue = new ImportQueue();
