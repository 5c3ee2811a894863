/*
 * Holds the cards that stand in when there is no device list to show: signed out, not available,
 * loading, or failed to load. Only the last one acts on the devices, by asking devicesManager to
 * refresh; the signed-out card leads to the sign-in page and the others just inform.
 */
import {
  AccountActions,
  AccountCard,
  AccountHint,
  Button,
  Card,
  navigate,
  Skeleton,
} from '@/components';
import { devicesManager } from '@/core/devices';
import { DevicesErrorLine, useDeviceAction } from './deviceAction';

export function DevicesSignedOut() {
  return (
    <AccountCard
      icon="monitor-smartphone"
      tone="signal"
      title="Sign in to use Your devices"
      status="Computers and phones signed in to the same account can play each other's music."
    >
      <AccountActions>
        <Button variant="primary" onClick={() => navigate('/sign-in')}>
          Sign in
        </Button>
      </AccountActions>
    </AccountCard>
  );
}

/** A message says that the server doesn't offer it; without one it is this browser. */
export function DevicesUnavailable({ message }: { message?: string }) {
  // Tests for truth, so an empty message counts as none and gives the card about the browser and
  // the https address.
  return message ? (
    <AccountCard
      icon="shield-alert"
      title="Your devices isn't available on this server"
      status={message}
    >
      <AccountHint>
        The person who runs your Tembrel server can update it to the latest version to turn it on.
      </AccountHint>
    </AccountCard>
  ) : (
    <AccountCard
      icon="shield-alert"
      title="Your devices can't run here"
      status="It needs a secure (https) address and a browser that can make direct connections."
    >
      <AccountHint>
        Open Tembrel at its https address, use a recent Chrome, Edge, Firefox or Safari, or use the
        Tembrel app for your computer or phone.
      </AccountHint>
    </AccountCard>
  );
}

/**
 * The skeletons have no text, so the label and aria-busy on the card say what is going on.
 */
export function DevicesLoading() {
  return (
    <Card className="qn-devices__loading" aria-busy="true" aria-label="Loading your devices">
      <Skeleton width={44} height={44} radius={13} />
      <span>
        <Skeleton width="46%" />
        <Skeleton width="72%" />
      </span>
      <Skeleton height={56} radius={13} />
      <Skeleton height={56} radius={13} />
    </Card>
  );
}

/**
 * Two failures can stand here at once: message is why the load failed, in the status, and error is
 * why the retry did, below the button. An empty message gets the general sentence. Refresh is
 * passed as a bare function, so it has to work without its object as this.
 */
export function DevicesLoadError({ message }: { message?: string }) {
  const { busy, error, run } = useDeviceAction();
  return (
    <AccountCard
      icon="cloud-off"
      title="Couldn't load your devices"
      status={message || 'Something went wrong while loading them.'}
    >
      <AccountActions>
        <Button
          icon="rotate-ccw"
          loading={busy === 'retry'}
          onClick={() => void run('retry', devicesManager.refresh)}
        >
          Try again
        </Button>
      </AccountActions>
      <DevicesErrorLine error={error} />
    </AccountCard>
  );
}
