/*
 * Shows the settings of the desktop app: its version and updates, running in the tray, the ChatGPT
 * plan switch and local AI. The cards read their values from desktopStore, and the switches here
 * write through change, so a switch moves when the store does and not when it is pressed. The
 * update part follows the store too: a found update replaces the check button with its notes and
 * actions. The helper's health is kept outside the store, asked once when its card mounts.
 */
import { useEffect, useState } from 'react';
import {
  AccountActions,
  AccountCard,
  type AccountCardProps,
  AccountHint,
  Button,
  formatBytes,
  navigate,
  Toggle,
  toast,
} from '@/components';
import {
  type DesktopBridge,
  type DesktopSettings,
  type DesktopUpdate,
  desktopBridge,
  desktopPlatformName,
  helperFetch,
} from '@/core/platform';
import { desktopStore, setDesktopSettings } from '@/stores';
import { ChatGPTMark } from '../chatgptMark';
import {
  checkDesktopUpdate,
  snoozeDesktopUpdate,
  UpdateNowActions,
  useDesktopUpdateView,
} from '../updates/updateNowActions';
import { KeepRunningCard } from './keepRunningCard';
import './desktop.css';

/**
 * Renders nothing where there is no desktop bridge. The tray card also needs a bridge with tray
 * support, and is told whether it runs on a Mac because its wording differs there.
 */
export function Desktop() {
  if (!desktopBridge) return null;
  return (
    <>
      <AppCard bridge={desktopBridge} />
      {desktopBridge.tray && <KeepRunningCard onMac={desktopBridge.platform === 'darwin'} />}
      <ChatgptCard />
      <LocalAiCard />
    </>
  );
}

/** A setting that the shell refuses keeps its stored value, which the switch goes on showing. */
const change = (patch: DesktopSettings) =>
  setDesktopSettings(patch).catch((error) => {
    console.warn('[tembrel] desktop settings', error);
    return undefined;
  });

/**
 * Settings that are not stored yet count as on for both update switches. The download switch
 * appears only where `updatesItself` is set.
 */
function AppCard({ bridge: { version } }: { bridge: DesktopBridge }) {
  const { checkUpdates, updatesItself, downloadUpdates } = desktopStore(
    (state) => state.settings ?? noSettings,
  );
  const update = desktopStore((state) => state.update);
  return (
    <AccountCard
      icon="monitor"
      tone="warm"
      title={`Tembrel for ${desktopPlatformName()}`}
      status={`Version ${version}. Your account, stations and hosts sync with Tembrel on the web and your phone.`}
      badge={
        update && {
          label: update.required ? 'Update needed' : 'Update ready',
          tone: 'warm',
          dot: true,
        }
      }
    >
      {update ? <FoundUpdate update={update} /> : <CheckForUpdates version={version} />}
      <Toggle
        label="Look for updates by itself"
        description="At start and every few hours. Tembrel tells you; it installs only when you choose to."
        checked={checkUpdates ?? true}
        onChange={(on) => void change({ checkUpdates: on })}
      />
      {updatesItself && (
        <Toggle
          label="Download updates by themselves"
          description="A new version downloads in the background and is checked, so Restart to update installs it right away. It never installs without you."
          checked={downloadUpdates ?? true}
          onChange={(on) => void change({ downloadUpdates: on })}
        />
      )}
    </AccountCard>
  );
}

/**
 * One shared object, so the selectors return the same reference while no settings are loaded. A
 * new `{}` in each call would look like a change to a store that compares by identity.
 */
const noSettings: DesktopSettings = {};

/**
 * Shows the update that the store holds. The wording and the actions come from the shared view, so
 * this card only adds the version, size and notes.
 */
function FoundUpdate({ update }: { update: DesktopUpdate }) {
  const view = useDesktopUpdateView(update);
  const { version, size, notes = [] } = update;
  // The size is left out when it is unknown or when the view says `offered`. Otherwise it follows
  // the word "ready" or "out" in brackets, with its leading space included here.
  const bytes = size && !view.offered ? ` (${formatBytes(size)})` : '';
  return (
    <>
      <p>
        Tembrel {version} is {view.quiet ? 'out' : 'ready'}
        {bytes}. {view.hint}
      </p>
      {notes.length > 0 && (
        <ul className="qn-update-notes">
          {notes.map((note) => (
            <li key={note}>{note}</li>
          ))}
        </ul>
      )}
      <UpdateNowActions
        view={view}
        onLater={view.later ? () => void snoozeDesktopUpdate().catch(() => {}) : undefined}
      />
    </>
  );
}

/**
 * Stands in AppCard while no update is known. The status element stays mounted even without a
 * note, because screen readers announce changes inside a live region that already exists.
 */
function CheckForUpdates({ version }: { version: string }) {
  const [checking, setChecking] = useState(false);
  const [note, setNote] = useState<string>();
  const check = async () => {
    // The last answer goes first, so it does not stand beside the spinner of a new check.
    setNote(undefined);
    setChecking(true);
    // A rejection becomes undefined, which the next test treats like an answer that was not
    // checked: the general text appears unless the answer brings its own error.
    const answer = await checkDesktopUpdate().catch(() => undefined);
    setChecking(false);
    // Three outcomes: no completed check gives an error note, a completed check without an update
    // names the current version, and a found update sets no note, since AppCard swaps this
    // component out once the store holds it.
    if (!answer?.checked) setNote(answer?.error || 'Could not check for updates right now.');
    else if (!answer.update) setNote(`You have the latest version (${version}).`);
  };
  return (
    <>
      <AccountActions>
        <Button loading={checking} onClick={check}>
          Check for updates
        </Button>
      </AccountActions>
      <div role="status">{note && <AccountHint>{note}</AccountHint>}</div>
    </>
  );
}

/**
 * Maps the backend reported by the shell to words that fit after "locked by". The three KWallet
 * generations share one name.
 */
const keyringNames: Record<string, string> = {
  keychain: 'the macOS Keychain',
  dpapi: 'Windows (DPAPI)',
  gnome_libsecret: 'your keyring (Secret Service)',
  kwallet: 'KWallet',
  kwallet5: 'KWallet',
  kwallet6: 'KWallet',
};

function ChatgptCard() {
  const { chatgptPlan = false, keychain } = desktopStore((state) => state.settings ?? noSettings);
  // A backend that is absent from the map, or not reported yet, reads as "this computer".
  const store = keyringNames[keychain?.backend ?? ''] ?? 'this computer';
  const turn = async (on: boolean) => {
    // A refused change resolves to undefined and ends here, so no toast claims a switch that did
    // not happen.
    if (!(await change({ chatgptPlan: on }))) return;
    if (on)
      toast.success('ChatGPT plan is on', 'Add it in Settings, Brains: Use your ChatGPT plan.');
    else toast('ChatGPT plan is off');
  };
  return (
    <AccountCard
      icon="key"
      title={
        <>
          <ChatGPTMark /> Use your ChatGPT plan
        </>
      }
      status="Let your hosts think with your own ChatGPT plan instead of an API key. Only in the desktop app."
      badge={chatgptPlan ? { label: 'On', tone: 'ok', dot: true } : { label: 'Off' }}
    >
      <Toggle
        label="ChatGPT plan brains on this computer"
        description={`The ChatGPT sign-in stays on this computer, locked by ${store}. Tembrel's servers never see it.`}
        checked={chatgptPlan}
        onChange={turn}
      />
      <AccountHint>
        Off unless you turn it on. OpenAI lets open-source apps that run on your own computer use
        Sign in with ChatGPT and asks paid apps to apply first. Until OpenAI confirms that Tembrel
        may offer it, this stays your choice.
      </AccountHint>
      {keychain?.weak && (
        <AccountHint icon="warning">
          This computer has no keyring, so the ChatGPT sign-in would be kept with basic protection
          only. Install and unlock a keyring (GNOME Keyring or KWallet) for full protection.
        </AccountHint>
      )}
      {chatgptPlan && (
        <AccountActions>
          <Button onClick={() => navigate('/settings/brains')}>Open Brains</Button>
        </AccountActions>
      )}
    </AccountCard>
  );
}

/** Whether the shell's helper answers; undefined until that is known. */
function useHelperHealth(): boolean | undefined {
  const [ready, setReady] = useState<boolean>();
  // The first `then` turns an HTTP answer into its `ok` flag and a failed request into false, so
  // the second one receives a plain boolean either way. The request is made once per mount, and
  // the badge does not follow a helper that starts or stops later.
  useEffect(() => {
    const gone = new AbortController();
    helperFetch('/health', { signal: gone.signal })
      .then(
        ({ ok }) => ok,
        () => false,
      )
      .then((ok) => {
        // Aborting on unmount rejects the fetch, which arrives here as false. The check keeps that
        // from being stored as a helper that is not running.
        if (!gone.signal.aborted) setReady(ok);
      });
    return () => gone.abort();
  }, []);
  return ready;
}

/**
 * Keyed by the text of the boolean. While the health is unknown, String(undefined) gives
 * 'undefined', which has no entry, so the card shows no badge instead of a wrong one.
 */
const helperBadges: Record<string, AccountCardProps['badge']> = {
  true: { label: 'Ready', tone: 'ok', dot: true },
  false: { label: 'Not running', tone: 'danger' },
};

function LocalAiCard() {
  const ready = useHelperHealth();
  return (
    <AccountCard
      icon="hard-drive"
      tone="ok"
      title="AI on this computer or your network"
      status="Ollama, LM Studio, Kokoro and other models and voices on this computer or your home network work here, without the browser's limits."
      badge={helperBadges[String(ready)]}
    >
      <AccountHint>
        Add them in Brains and Voices with their address (for example http://localhost:11434 for
        Ollama). They work while this computer can reach them.
      </AccountHint>
      <AccountActions>
        <Button onClick={() => navigate('/settings/brains')}>Brains</Button>
        <Button onClick={() => navigate('/settings/voices')}>Voices</Button>
      </AccountActions>
    </AccountCard>
  );
}
