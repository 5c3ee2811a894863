import type { LiveActivity } from './activity';
import type { CallLine } from './types';

export type CallStatus = 'ringing' | 'listening' | 'thinking' | 'speaking' | 'ending' | 'ended';

/** "none": this device can't listen. "blocked": the listener refused the microphone. */
export type CallMic = 'on' | 'muted' | 'none' | 'blocked';

export interface CallMetrics {
  /** From the listener's last word as text to the host's first sound. */
  turns: { said: string; replyMs: number }[];
  /** From the press to the greeting. */
  pickupMs?: number;
}

/** A call as the screen shows it. */
export interface SessionState {
  status: CallStatus;
  mic: CallMic;
  lines: readonly CallLine[];
  metrics: CallMetrics;
  /** What the listener should know, in a sentence. */
  notice?: string;
  /** The listener's words while they are being heard. */
  partial?: string;
  speakingHostId?: string;
  /** What that host is saying. */
  caption?: string;
  /** What the host does while the listener waits for the reply. */
  live?: LiveActivity;
  /** When the host picked up. */
  startedAt?: number;
  /** A change that waits for the listener's yes. */
  actionId?: string;
  /** A host has said that the time is nearly up. */
  warned?: boolean;
  endedReason?: EndReason;
  endedAt?: number;
  /** The call is over, and the music it paused plays again. */
  musicIsBack?: boolean;
}

export interface CallState extends SessionState {
  /** The call screen is up. */
  open: boolean;
  stationName?: string;
  /** The lead first. */
  hostIds: readonly string[];
  /** The hosts have no brain: they know a few commands only. */
  scripted?: boolean;
  /** Why there was no call, in a sentence. */
  error?: string;
  maxMs: number;
}

export type EndReason = 'you' | 'goodbye' | 'silence' | 'limit';

export interface CallLimits {
  /** Silence before the host asks whether the listener is still there. */
  stillThereMs: number;
  /** Further silence that ends the call. */
  wrapUpMs: number;
  maxMs: number;
  warnMs: number;
}

export const defaultCallLimits: CallLimits = {
  stillThereMs: 12_000,
  wrapUpMs: 30_000,
  maxMs: 20 * 60_000,
  warnMs: 18 * 60_000,
};

export const noCall: CallState = {
  open: false,
  status: 'ended',
  mic: 'on',
  lines: [],
  metrics: { turns: [] },
  hostIds: [],
  maxMs: defaultCallLimits.maxMs,
};
