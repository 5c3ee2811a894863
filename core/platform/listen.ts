import type { ListenerHandle } from './phone';

/** Plug-ins attach their listeners late; an unsubscribe that comes first takes effect then. */
export function unsubscribeLater(attaching: Promise<ListenerHandle> | undefined): () => void {
  return () => void attaching?.then((handle) => handle.remove()).catch(() => {});
}
