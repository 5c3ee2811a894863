import type { HeadsUp } from './store';

const songEndMs = 90_000;
const breakInsPerHour = 3;

/** How soon a heads-up airs, as far as the listener lets the hosts interrupt. */
export function headsUpTiming(
  { major, kind }: Pick<HeadsUp, 'major' | 'kind'>,
  now: {
    /** The listener's setting: "now", "after" or "off". */
    breakIn?: string;
    breakInsLastHour: number;
    songLeftMs?: number;
    /** A break comes after this song anyway. */
    breakAfterSong?: boolean;
  },
): 'breakin' | 'afterSong' | 'nextBreak' {
  const isReminder = kind === 'reminder';
  if (!major && !isReminder) return 'nextBreak';
  if (now.breakIn === 'off') return isReminder && now.breakAfterSong ? 'afterSong' : 'nextBreak';
  const canWait = now.songLeftMs !== undefined && now.songLeftMs <= songEndMs;
  const isEnough = now.breakInsLastHour >= breakInsPerHour;
  return canWait || now.breakIn === 'after' || isEnough ? 'afterSong' : 'breakin';
}
