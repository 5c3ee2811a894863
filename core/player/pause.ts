import type { Playback } from './playback';
import { clearWait } from './waiting';

export function pause(p: Playback): void {
  clearWait(p);
  clearTimeout(p.passOverTimer);
  p.holds.abort('pause');
  p.active?.pause();
  p.finishFade();
  const { status } = p.state;
  // What is about to play would start after all; "play" begins it again from where it stands.
  if (status === 'loading' || p.isStarting) p.token++;
  if (status === 'loading') {
    p.active?.unload?.();
    p.mustReload();
  }
  if (status === 'playing' || status === 'loading') p.publish({ status: 'paused' });
  p.notify(false);
  p.saver.now();
}
