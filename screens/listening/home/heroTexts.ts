import type { RadioState } from '@/core/radio';

/** What the hosts do now, or when they talk next. */
export function airStatus(
  { phase, nextBreakIn }: Pick<RadioState, 'phase' | 'nextBreakIn'>,
  { live, speaker = 'Your host' }: { live?: boolean; speaker?: string } = {},
): string {
  if (phase === 'talking') return `${speaker} is on the mic`;
  if (phase === 'preparing') return 'The hosts are getting ready';
  if (live) return 'The hosts break in every few minutes';
  return nextBreakIn <= 1
    ? 'The hosts are on after this song'
    : `The hosts are on in ${nextBreakIn} songs`;
}

export const talkRhythm = (talkEvery: number): string =>
  talkEvery === 1 ? 'talks every song' : `talks every ${talkEvery} songs`;

/** Reasons come from everywhere, with and without an end of their own. */
export function noticeText(notice: string): string {
  const sentence = `${notice.replace(/[.!]+$/, '')}.`;
  return notice.startsWith('Break skipped') ? `${sentence} The music plays on.` : sentence;
}
