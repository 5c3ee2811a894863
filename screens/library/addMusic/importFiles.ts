import { navigate, runAction, toast } from '@/components';
import { type ImportItem, importPlaylistFile, importQueue, importResult } from '@/core/music';

/** Brings picked or dropped files in and says what came of them. */
export async function importFiles(items: readonly ImportItem[]): Promise<void> {
  if (!items.length) return;
  await runAction(async () => {
    toast(importResult(await importQueue.import(items)));
  });
}

/** One after the other; a file that fails doesn't keep the next one out. */
export async function importPlaylistFiles(files: readonly File[]): Promise<void> {
  for (const file of files) {
    await runAction(async () => {
      const { playlist, matched, missing } = await importPlaylistFile(file);
      const found = `${matched} song${matched === 1 ? '' : 's'} matched`;
      toast({
        title: `Imported ${playlist.name}`,
        description: missing.length ? `${found} · ${missing.length} not in your library` : found,
        action: { label: 'View', onClick: () => navigate(`/library/playlists/${playlist.id}`) },
      });
    });
  }
}
