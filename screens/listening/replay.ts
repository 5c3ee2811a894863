import { useEffect, useRef, useState } from 'react';
import type { BreakRecord, Host } from '@/core/db';

/** One break is heard at a time: the next one to start ends it. */
let heard: AbortController | undefined;

/** Lets a break be heard again, in the voices its hosts have now. */
export function useReplay({ lines, stationId }: BreakRecord, hosts: readonly Host[]) {
  /** The place of the line that plays. */
  const [playing, setPlaying] = useState<number>();
  const own = useRef<AbortController>(undefined);
  useEffect(() => () => own.current?.abort(), []);

  const play = async () => {
    heard?.abort();
    heard = own.current = new AbortController();
    const { signal } = heard;
    signal.addEventListener('abort', () => setPlaying(undefined));
    setPlaying(0);
    try {
      const { playVoicePreview, renderClip, stopVoicePreview } = await import('@/stores/onDemand');
      for (const [place, { hostId, text }] of lines.entries()) {
        const host = hosts.find(({ id }) => id === hostId) ?? hosts[0];
        if (!host || signal.aborted) return;
        setPlaying(place);
        const clip = await renderClip(host, text, { stationId, signal });
        if (signal.aborted) return;
        signal.addEventListener('abort', stopVoicePreview);
        await playVoicePreview(clip, host.language);
        signal.removeEventListener('abort', stopVoicePreview);
      }
    } catch (error) {
      if (!signal.aborted) throw error;
    } finally {
      if (!signal.aborted) setPlaying(undefined);
    }
  };

  return { playing, play, stop: () => own.current?.abort() };
}
