/*
 * Finds the first model in use that can't be reached and shows one notice about it, with a way to
 * its settings. The stores supply the providers, the device's choices and the model states;
 * firstOutOfReach picks the trouble and outOfReachText words it.
 */
import { useState } from 'react';
import { Button, Notice, navigate } from '@/components';
import { useModelState } from '@/core/brains';
import type { Host } from '@/core/db';
import { providersStore, settingsStore, useEars, useMyDeviceId } from '@/stores';
import { outOfReachText } from '../../settings/placement/reachTexts';
import { firstOutOfReach } from './modelReach';

const pages = { brain: '/settings/brains', voice: '/settings/voices', stt: '/settings/speech' };

/** Says which model runs on a device that can't be reached, and what stands in for it. */
export function ModelReachBanner({ hosts }: { hosts: readonly Host[] }) {
  const { brains, voices, stt } = providersStore();
  const statuses = useModelState((state) => state.statuses);
  const choices = settingsStore(({ settings }) => settings.deviceChoices);
  const me = useMyDeviceId();
  const { provider: ears, recognizer } = useEars();
  // Lives as long as the banner is mounted, so leaving Home forgets it. Keys hold the state and
  // the route: a model dismissed as device-offline is told again once it is unreachable.
  const [dismissed, setDismissed] = useState<readonly string[]>([]);

  const models = { hosts, brains, voices, stt, ears, choices, me };
  // Worked out on every render, so dismissing one trouble brings up the next at once.
  const problem = firstOutOfReach(models, statuses, dismissed);
  if (!problem) return null;
  const { kind, name, status, fallbackName, key } = problem;
  return (
    <Notice
      role="status"
      icon="monitor-smartphone"
      tone="warm"
      actions={
        <Button variant="primary" size="sm" onClick={() => navigate(pages[kind])}>
          Fix
        </Button>
      }
      onDismiss={() => setDismissed([...dismissed, key])}
    >
      {outOfReachText(kind, name, status, { fallbackName, recognizer })}
    </Notice>
  );
}
