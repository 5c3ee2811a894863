/*
 * Receives one sign-in callback through the phone's loopback plug-in and hands its address to the
 * caller. The listener is attached before the receiver starts, so no early callback is missed, and
 * `stop` ends both.
 */
import { unsubscribeLater } from './listen';
import { hasPlugin, plugin } from './shell';

/** Receives a sign-in's answer on an address of the phone itself. */
export const loopbackListener = {
  available: hasPlugin('TembrelLoopback'),

  async listen(
    onAddress: (address: string) => void,
    done?: string,
  ): Promise<{ port: number; stop: () => Promise<void> }> {
    const receiver = plugin('TembrelLoopback');
    if (!receiver) throw new Error('This app cannot receive sign-ins');
    let stopped = false;
    const attaching = receiver.addListener('callback', async ({ url }) => {
      // `stop` sets this flag before it waits for anything, so `onAddress` runs at most once per
      // `listen`.
      if (stopped) return;
      await stop();
      onAddress(url);
    });
    const remove = unsubscribeLater(attaching);
    const stop = async () => {
      stopped = true;
      remove();
      await receiver.stop().catch(() => {});
    };
    try {
      await attaching;
      const { port } = await receiver.start({ port: 0, ...(done && { done }) });
      return { port, stop };
    } catch (error) {
      await stop();
      throw error;
    }
  },
};
