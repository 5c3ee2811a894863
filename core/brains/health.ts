/*
 * Remembers in memory when each brain last answered, to tell whether one may still be loading its
 * model. Brains that are not tracked count as healthy.
 */
import type { Brain } from '@/core/db';
import { isLocalModelServer } from './modelServers';
import { isPlaced } from './placement';
import { isScripted } from './resolve';

const healthyMs = 5 * 60_000;

const lastAnswers = new Map<string, number>();

/**
 * The model is part of the key, so a brain switched to another model has no known answer yet.
 */
export const brainKey = ({ id, model }: Brain): string => `${id}|${model ?? ''}`;

/** Brains at home go to sleep: their first answer waits for the model to load. */
export function tracksBrainHealth(brain: Brain): boolean {
  if (isScripted(brain) || (brain.kind !== 'openai' && brain.kind !== 'anthropic')) return false;
  return (brain.kind === 'openai' && isLocalModelServer(brain)) || isPlaced('brain', brain);
}

export function noteBrainOk(brain: Brain, now = Date.now()): void {
  lastAnswers.set(brainKey(brain), now);
}

export function brainHealthy(brain: Brain, now = Date.now()): boolean {
  if (!tracksBrainHealth(brain)) return true;
  const last = lastAnswers.get(brainKey(brain));
  // At exactly five minutes the answer is too old.
  return last !== undefined && now - last < healthyMs;
}
