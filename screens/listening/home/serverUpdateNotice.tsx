/*
 * Loads word of a newer server version for sessions it applies to, and shows a notice until the
 * listener dismisses that version. The effect fills the store, and the render reads the result
 * back from it.
 */
import { useEffect } from 'react';
import { Button, Notice, navigate } from '@/components';
import { serverUpdatesApply } from '@/core/server';
import {
  dismissServerUpdate,
  loadServerUpdate,
  serverUpdateStore,
  sessionStore,
  useServerUpdate,
} from '@/stores';

/** Tells the owner of a server that a newer version is out for it. */
export function ServerUpdateNotice() {
  const applies = sessionStore(serverUpdatesApply);
  const info = useServerUpdate();
  const dismissed = serverUpdateStore((state) => state.dismissed);
  // Runs again when the session starts to apply, for instance after a sign-in while Home is open.
  useEffect(() => {
    if (applies) void loadServerUpdate();
  }, [applies]);
  const version = info?.latest?.version;
  // Only the very version that was dismissed stays hidden, so the next release shows the notice
  // again.
  if (!applies || !info?.available || !version || version === dismissed) return null;
  return (
    <Notice
      role="status"
      icon="server"
      actions={
        <Button variant="primary" size="sm" onClick={() => navigate('/settings/server')}>
          How to update
        </Button>
      }
      onDismiss={() => dismissServerUpdate(version)}
    >
      Tembrel {version} is out for your server (it runs {info.current}).
    </Notice>
  );
}
