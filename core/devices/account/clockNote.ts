import { countNoun, minuteMs } from '@/core/text';

export interface ClockNote {
  /** The device whose messages this one can't take. */
  from: string;
  text: string;
  minutes: number;
}

/** A `name` says that the other device's clock is the wrong one. */
export function clockNote(from: string, skewMs: number, name?: string): ClockNote {
  const minutes = Math.max(1, Math.round(Math.abs(skewMs) / minuteMs));
  const whose = name ? `The clock on ${name}` : "This device's clock";
  const off = `${whose} is off by ${countNoun(minutes, 'minute')}`;
  const text = `${off}. Set it to the right time so your devices can connect.`;
  return { from, text, minutes };
}
