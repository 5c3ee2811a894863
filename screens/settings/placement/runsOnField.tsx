/*
 * Shows where a provider runs, as a select, a plain note or nothing, depending on what
 * runsOnChoice returns for the current devices. A pick goes to the parent as a placement; no state
 * is kept here.
 */
import { Select } from '@/components';
import type { Placement, ProviderKind } from '@/core/brains';
import type { RunsOn } from '@/core/db';
import { isDesktop } from '@/core/platform';
import { devicesStore } from '@/stores';
import { FieldNote } from '../fieldNote';
import { anyDevice, runsOnChoice } from './runsOn';

interface RunsOnFieldProps {
  kind: ProviderKind;
  provider: Placement;
  onChange(runsOn: RunsOn): void;
}

/** Which device runs a model at home, or a ChatGPT plan, for all of the listener's devices. */
export function RunsOnField({ kind, provider, onChange }: RunsOnFieldProps) {
  const choice = runsOnChoice(kind, provider, devicesStore(), isDesktop);
  if (!choice) return null;
  if ('note' in choice) return <FieldNote label="Runs on">{choice.note}</FieldNote>;
  // Value, options and hint come from the spread. Picking "Mac" reports { deviceId: 'Mac' }, while
  // the choice for any device reports null, a decision in its own right.
  return (
    <Select
      label="Runs on"
      {...choice}
      onChange={(value) => onChange(value === anyDevice ? null : { deviceId: value })}
    />
  );
}
