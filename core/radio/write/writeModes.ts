import { isScripted, scriptedBrain } from '@/core/brains';
import type { Brain, Host, Station } from '@/core/db';
import type { BreakPacket, BreakPlan, WriteMode } from '../types';

/** By the brain id that a host names: the brain this device uses for it. */
export type HostBrains = ReadonlyMap<string, Brain>;

export interface WriteOptions {
  station: Station;
  /** One to four; the first leads. */
  hosts: readonly Host[];
  brains: HostBrains;
  plan: BreakPlan;
  packet: BreakPacket;
  signal?: AbortSignal;
  /** For all requests together. */
  timeoutMs?: number;
  rand?: () => number;
}

export const brainOfHost = ({ brainId }: Pick<Host, 'brainId'>, brains: HostBrains): Brain =>
  brains.get(brainId ?? '') ?? scriptedBrain;

export function writeModeFor(hosts: readonly Host[], brains: HostBrains): WriteMode {
  if (hosts.every((host) => isScripted(brainOfHost(host, brains)))) return 'builtin';
  return hosts.length > 1 ? 'turns' : 'script';
}
