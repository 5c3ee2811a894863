/*
 * Turns brains and hosts into what the listener reads: a brain's label, whether hosts have a real
 * brain, and the options of a picker.
 */
import type { Brain, Host } from '@/core/db';
import { brainUnavailableReason } from './availability';
import { brainIdOf, isRealBrain, isScripted } from './resolve';

export function brainLabel(brain: Brain | null | undefined): string {
  if (!brain || isScripted(brain)) return 'No AI yet (scripted lines)';
  if (brain.kind === 'tembrel') return `${brain.name} (included)`;
  return brain.model ? `${brain.name} · ${brain.model}` : brain.name;
}

/**
 * A host whose brain was deleted counts as having none, because the id must still be in the list.
 */
export function hostHasBrain(host: Pick<Host, 'brainId'>, brains: readonly Brain[]): boolean {
  const id = brainIdOf(host.brainId);
  return id !== null && brains.some((brain) => brain.id === id && isRealBrain(brain));
}

/** Whether to tell the listener that every host reads scripted lines. */
export function allHostsScripted(
  hosts: readonly Pick<Host, 'brainId'>[],
  brains: readonly Brain[],
  dismissed: boolean,
): boolean {
  // With no hosts there is nothing to tell, hence the length test: without it an empty station
  // would count as all scripted.
  return !dismissed && hosts.length > 0 && !hosts.some((host) => hostHasBrain(host, brains));
}

export interface BrainOption {
  value: string;
  label: string;
  disabled?: boolean;
}

/** The brains to pick from. The picked one stays open to choice even where it cannot answer. */
export function brainOptions(
  brains: readonly Brain[],
  pickedId: string | null | undefined,
): { options: BrainOption[]; pickedWhy?: string } {
  // Stays undefined when the picked brain can answer or is not in the list.
  let pickedWhy: string | undefined;
  const options = brains.map((brain) => {
    const why = brainUnavailableReason(brain);
    if (brain.id === pickedId) pickedWhy = why;
    return {
      value: brain.id,
      label: why ? `Use ${brain.name} (${why})` : `Use ${brain.name}`,
      ...(why && brain.id !== pickedId && { disabled: true }),
    };
  });
  return { options, pickedWhy };
}
