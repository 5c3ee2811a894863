/*
 * Shows the state of the Google connection and a row for each thing the hosts may read there. It
 * goes through the obstacles in order: a server without Google sign-in, no session, and then an
 * account with or without a linked Google identity. A row counts as on when both the setting and
 * Google's permission are there; switching it on without the permission sends the listener to
 * Google. If the page leaves for that, they come back with `enable` in the address, and `useGrant`
 * finishes the job.
 */
import { useEffect, useState } from 'react';
import {
  AccountActions,
  AccountCard,
  AccountHint,
  Button,
  errorText,
  GoogleMark,
  IconButton,
  navigate,
  Row,
  routeStore,
  runAction,
  Toggle,
  useDesktopLayout,
} from '@/components';
import { serverClient } from '@/core/server';
import { sessionStore, settingsStore } from '@/stores';
import { GoogleActionsCard } from './googleActionsCard';
import {
  askToRead,
  type GoogleRead,
  googleIdentity,
  googleReadRows,
  switchRead,
  takeUpGrant,
} from './googleRights';

/** Google, by way of the account server: what the hosts read there, and what they may change. */
export function GoogleCard() {
  const { ready, session, config } = sessionStore();
  const google = googleIdentity(session);
  // Stands above the early returns, both to keep the order of hooks and so that a return from
  // Google is handled whichever card is drawn.
  useGrant();

  // Applies only once a config is there; without one it is not known what the server offers.
  if (config && !config.signIn?.google) {
    return (
      <AccountCard
        icon="calendar"
        title="Google Calendar and Gmail"
        status="Not set up on this server"
      >
        <AccountHint>
          The server owner can turn on Google sign-in (see the self-hosting guide). ICS calendar
          links below work without it.
        </AccountHint>
      </AccountCard>
    );
  }
  if (!session) {
    // Ready without a config means that the server was not reached. Before that the card below
    // says “Checking…” instead.
    if (ready && !config) return <NoServer />;
    return (
      <AccountCard
        icon="calendar"
        title="Google"
        status={ready ? 'Sign in with Google to connect' : 'Checking…'}
      >
        <AccountActions>
          <Button
            variant="primary"
            aria-label="Sign in: Google"
            onClick={() => navigate('/sign-in')}
          >
            Sign in
          </Button>
        </AccountActions>
      </AccountCard>
    );
  }
  // From here on there is a session, but perhaps no Google identity. Then no row is granted, and
  // the link button takes the place of the write switches.
  return (
    <AccountCard
      icon="calendar"
      tone={google ? 'ok' : 'neutral'}
      title="Google"
      status={google ? `Connected as ${google.label}` : 'Not linked to this account'}
      badge={google && { label: 'Connected', tone: 'ok', dot: true }}
    >
      <div>
        {googleReadRows.map((row) => (
          <ReadRow key={row.id} row={row} granted={google?.scopes?.includes(row.id) === true} />
        ))}
      </div>
      {google ? <GoogleActionsCard scopes={google.scopes ?? []} /> : <LinkGoogle />}
      <AccountHint>
        Calendar, Gmail and YouTube are read-only. Your server fetches them when the hosts need
        them; nothing is stored beyond a short cache on this device. Remove access any time in your
        Google Account under Security, Third-party connections.
      </AccountHint>
    </AccountCard>
  );
}

/**
 * Holds only the state of its button. `GoogleCard` decides from the session store whether this
 * card is still needed, so the outcome of the probe is not looked at here.
 */
function NoServer() {
  const [asking, setAsking] = useState(false);
  const ask = async () => {
    setAsking(true);
    await serverClient.probe();
    setAsking(false);
  };
  return (
    <AccountCard
      icon="calendar"
      title="Google Calendar and Gmail"
      status="Could not reach the Tembrel server"
    >
      <AccountActions>
        <Button loading={asking} onClick={ask}>
          Try again
        </Button>
      </AccountActions>
      <AccountHint>
        Google is read by way of your Tembrel server. ICS calendar links below work without it.
      </AccountHint>
    </AccountCard>
  );
}

/** Takes up what the listener comes back with from Google. */
function useGrant(): void {
  // For example `gmail`, from an address that ends in `?enable=gmail`.
  const asked = routeStore(({ query }) => query.enable);
  const ready = settingsStore((state) => state.ready);
  // Held back until the store is ready, so an unfinished session is treated like none.
  const session = sessionStore((state) => (state.ready ? state.session : undefined));
  useEffect(() => {
    // From the route itself: it may have been taken up since this was drawn.
    const { enable } = routeStore.getState().query;
    // Whatever is still lacking, the address keeps its `enable`, and the effect tries again when
    // the session or the settings arrive.
    if (!asked || !enable || !ready || !session || !googleIdentity(session)) return;
    // The address is cleared before the grant is taken up, so a further run finds no `enable` and
    // does not do it twice. Replacing the entry keeps the back button from returning to it.
    navigate('/settings/connections', { replace: true });
    void runAction(() => takeUpGrant(enable, session));
  }, [asked, ready, session]);
}

const LinkGoogle = () => {
  // Takes the first row, so the calendar has to stay first in `googleReadRows`.
  const [calendar] = googleReadRows;
  // Asks for two permissions in one visit but passes the calendar row, so only the calendar is
  // switched on afterwards. Gmail may then be granted and still off; its switch works without
  // another visit.
  const link = () =>
    runAction(async () => calendar && (await askToRead(calendar, ['calendar', 'gmail'])));
  return (
    <AccountActions>
      <Button onClick={link}>
        <GoogleMark size={16} />
        Link Google
      </Button>
    </AccountActions>
  );
};

function ReadRow({ row, granted }: { row: GoogleRead; granted: boolean }) {
  const { label, description, icon } = row;
  const wide = useDesktopLayout();
  const available = sessionStore((state) => state.available);
  // A stored “on” without the permission is shown as off, so the next tap on the switch asks
  // Google.
  const isOn = settingsStore(({ settings }) => row.isOn(settings.connections)) && granted;
  // Empty until the first check; after that its result stands in place of the description.
  const [found, setFound] = useState('');

  const check = async () => {
    setFound('Checking…');
    // A failure becomes the text to show, so the row does not stay at “Checking…”.
    setFound(await row.check().catch(errorText));
  };
  // `askToRead` does the switching itself after a yes from Google. Switching off never needs
  // Google.
  const change = (on: boolean) =>
    runAction(() => (on && !granted ? askToRead(row) : switchRead(row, on)));

  return (
    <Row
      className="qn-right"
      leading={icon}
      title={label}
      subtitle={
        <span title={description} role="status">
          {found || (granted ? description : 'Asks Google for read-only access')}
        </span>
      }
      trailing={
        <>
          {isOn && wide && (
            <Button
              size="sm"
              variant="ghost"
              aria-label={`Check ${label}`}
              disabled={!available}
              onClick={check}
            >
              Check
            </Button>
          )}
          {isOn && !wide && (
            <IconButton
              icon="search-check"
              label={`Check ${label}`}
              disabled={!available}
              onClick={check}
            />
          )}
          <Toggle aria-label={label} checked={isOn} onChange={change} />
        </>
      }
    />
  );
}
