import { chatgptUsageUrl } from '@/core/server';
import type { Notice, PreparedBreak } from '../types';

/** Where the listener can do something about a failure. */
const links: Record<string, Notice['noticeLink']> = {
  chatgpt_limit: { label: 'Manage usage', url: chatgptUsageUrl },
  route_brain: { label: 'Fix', url: '/settings/brains' },
  route_voice: { label: 'Fix', url: '/settings/voices' },
  route_stt: { label: 'Fix', url: '/settings/speech' },
};

const noticeOf = (notice: string, code?: string): Notice => ({
  notice,
  noticeLink: links[code ?? ''],
});

export const skippedNotice = (reason: string, code?: string): Notice =>
  noticeOf(`Break skipped: ${reason}`, code);

/** No voice could read the break. */
export const unheardNotice = (reason: string): Notice => ({
  notice: `Your hosts could not be heard: ${reason}`,
  noticeLink: { label: 'Choose a voice', url: '/settings/voices' },
});

/** What stood in for a brain or a voice, and why; empty when nothing did. */
export function standInNotice({
  standIn,
  standInFor,
  standInCode,
}: Pick<PreparedBreak, 'standIn' | 'standInFor' | 'standInCode'>): Notice {
  if (!standIn) return {};
  const voice = !standInFor || standInFor.voice;
  const brain = !standInFor || standInFor.brain;
  const subject =
    brain && voice
      ? 'The scripted fallback and this device’s voice'
      : brain
        ? 'The scripted fallback'
        : 'This device’s voice';
  return noticeOf(`${subject} stood in: ${standIn}`, standInCode);
}
