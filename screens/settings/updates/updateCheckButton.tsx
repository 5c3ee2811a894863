/*
 * Runs the Android check by hand and reports by toast only a failure or that nothing is new. A
 * release that was found gets no toast, because checkAndroidUpdateNow has already emitted it to
 * the notice.
 */
import { useState } from 'react';
import { Button, toast } from '@/components';
import { appVersion } from '@/core/platform';
import { checkAndroidUpdateNow } from './androidUpdates';

/** In the Android app, which no store keeps up to date. */
export function UpdateCheckButton() {
  const [checking, setChecking] = useState(false);
  const check = async () => {
    setChecking(true);
    const decision = await checkAndroidUpdateNow();
    // Reached after a failed check too, since that comes back as 'failed' and isn't thrown.
    setChecking(false);
    if (decision === 'failed')
      toast({
        title: "Couldn't check for updates right now",
        description: 'Check your connection and try again.',
      });
    else if (decision.kind === 'none')
      toast.success('You have the latest version', `Tembrel ${appVersion}`);
  };
  return (
    <Button size="sm" variant="ghost" loading={checking} onClick={check}>
      Check for updates
    </Button>
  );
}
