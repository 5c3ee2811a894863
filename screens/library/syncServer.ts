import { runAction, toast } from '@/components';
import { syncServerLibrary } from '@/core/music';
import { countNoun } from '@/core/text';

/** Looks for new songs on the music server, and tells what came of it. */
export async function syncServerLibraryNow(): Promise<void> {
  await runAction(async () => {
    const { available, count, added, removed } = await syncServerLibrary();
    if (!available) {
      const description = 'Sign in to a Tembrel server with a music folder to use it here.';
      toast({ title: 'No music server', description });
      return;
    }
    toast.success(
      `Server library: ${countNoun(count, 'song')}`,
      added || removed ? `${added} new · ${removed} removed` : 'Up to date',
    );
  });
}
