import { useEffect } from 'react';
import { Button, Notice, navigate } from '@/components';
import { allHostsScripted } from '@/core/brains';
import { getKv, type Host, putKv } from '@/core/db';
import { createStore } from '@/core/flow';
import { providersStore } from '@/stores';

const dismissedKey = 'ui:fallback-banner-dismissed';

/** Read once: after that the banner is in its place from the first frame. */
const dismissal = createStore<{ dismissed?: boolean }>(() => ({}));

async function readDismissal(): Promise<void> {
  if (dismissal.getState().dismissed !== undefined) return;
  const stored = await getKv<boolean>(dismissedKey).catch(() => undefined);
  dismissal.setState(({ dismissed = stored?.value === true }) => ({ dismissed }));
}

function dismiss(): void {
  dismissal.setState({ dismissed: true });
  putKv(dismissedKey, true).catch((error) => console.warn('[tembrel] dismissed banner', error));
}

/** Whether the banner knows if it has to show: a page that waits for that never makes room later. */
export function useFallbackBannerKnown(): boolean {
  useEffect(() => void readDismissal(), []);
  return dismissal((state) => state.dismissed !== undefined);
}

/** Leads to the brains while none of the hosts has one. */
export function FallbackBanner({ hosts }: { hosts: readonly Host[] }) {
  const dismissed = dismissal((state) => state.dismissed);
  const scripted = providersStore(
    ({ ready, brains }) => ready && allHostsScripted(hosts, brains, dismissed !== false),
  );
  useEffect(() => void readDismissal(), []);
  if (!scripted) return null;
  return (
    <Notice
      role="status"
      icon="audio-lines"
      tone="warm"
      actions={
        <Button variant="primary" size="sm" onClick={() => navigate('/settings/brains')}>
          Connect
        </Button>
      }
      onDismiss={dismiss}
    >
      Your hosts are reading scripted lines. Connect an AI to bring them to life.
    </Notice>
  );
}
