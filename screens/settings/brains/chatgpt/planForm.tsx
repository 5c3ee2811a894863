/*
 * Leads from the ChatGPT sign-in to a named brain with a model. The form walks through the plan's
 * states in order: no server, turned off, checking, signing in, connected. Name and model appear
 * once connected. Edits go up through set, and the draft comes back down as a prop, while
 * everything about the sign-in lives in cg. A brain that runs on another computer gets a shorter
 * form without any sign-in.
 */
import { useEffect, useRef, useState } from 'react';
import { Button, Select, StatusLine, TextField } from '@/components';
import type { Brain } from '@/core/db';
import { isDesktop } from '@/core/platform';
import { ChatGPTTile } from '../../chatgptMark';
import { ChatGPTServerNeeded, ChatGPTUsageLimit, ChatGPTUsingLine } from './planParts';
import { ChatGPTIntro, ChatGPTSignInWait } from './signInPanels';
import type { ChatGPTPlan } from './useChatGPTPlan';

interface FormProps {
  /** As edited. */
  draft: Brain;
  set(patch: Partial<Brain>): void;
}

/** A brain on the listener's ChatGPT plan, from the sign-in to its model. */
export function ChatGPTBrainForm({ cg, draft, set }: FormProps & { cg: ChatGPTPlan }) {
  const { signedIn, serverOn, status, loading, pending, error } = cg;
  if (!signedIn) return <ChatGPTServerNeeded />;
  // Only an explicit false counts as turned off; while the status is unknown, the form goes on to
  // the checking line below.
  if (!serverOn || status?.enabled === false) {
    return (
      <StatusLine tone="muted">
        {isDesktop
          ? 'ChatGPT plan brains are turned off on this computer (Settings, Desktop app).'
          : 'This Tembrel server has ChatGPT plan brains turned off.'}
      </StatusLine>
    );
  }
  // For the first check only. A later refresh already has a status, so the form stays and the
  // fields don't vanish while someone types.
  if (loading && !status) {
    return <StatusLine tone="muted">Checking your ChatGPT connection...</StatusLine>;
  }
  // A pending sign-in hides the account and the fields, even if the last status still says
  // connected.
  const connected = !pending && status?.connected;
  return (
    <>
      {pending ? (
        <ChatGPTSignInWait cg={cg} pending={pending} />
      ) : connected ? (
        <ChatGPTAccountRow cg={cg} />
      ) : (
        <ChatGPTIntro cg={cg} />
      )}
      {error && <StatusLine tone="error">{error}</StatusLine>}
      {connected && (
        <>
          {status.limitedUntil && <ChatGPTUsageLimit />}
          <NameField draft={draft} set={set} />
          <PlanModelField cg={cg} draft={draft} set={set} />
          <ChatGPTUsingLine />
        </>
      )}
    </>
  );
}

/**
 * Sends the name untrimmed, so spaces can be typed; brainToSave tidies it.
 */
const NameField = ({ draft, set }: FormProps) => (
  <TextField label="Name" value={draft.name} onChange={(name) => set({ name })} />
);

function PlanModelField({ cg, draft, set }: FormProps & { cg: ChatGPTPlan }) {
  const { models, loadModels } = cg;
  const { model } = draft;
  // Allows one automatic load per mount. Without it, a failed load that leaves models empty could
  // be asked for again whenever loadModels changes.
  const asked = useRef(false);
  useEffect(() => {
    if (models || asked.current) return;
    asked.current = true;
    void loadModels();
  }, [models, loadModels]);

  // Also for models that an earlier sheet loaded: an empty choice would look like the first one.
  const first = models?.[0]?.slug;
  // Undefined while there are no models, but then first is undefined too and nothing is set.
  const isOffered = models?.some(({ slug }) => slug === model);
  // Runs after each render, without a dependency list. It settles by itself: with a and b on
  // offer, a draft on x is set to a, and the next run finds a in the list and does nothing.
  useEffect(() => {
    if (first && !isOffered) set({ model: first });
  });

  if (!models?.length) {
    // No list and no error means loading. After an error only the button shows, as the form prints
    // the error above. An empty list gets its own line and the button.
    if (!models && !cg.error) {
      return <StatusLine tone="muted">Loading the models on your plan...</StatusLine>;
    }
    return (
      <div className="qn-plan-retry">
        {models && <StatusLine tone="muted">The server answered but listed no models.</StatusLine>}
        <Button icon="list-restart" onClick={loadModels}>
          Load models
        </Button>
      </div>
    );
  }
  return (
    <Select
      label="Model"
      value={model}
      options={models.map(({ slug, displayName }) => ({ value: slug, label: displayName || slug }))}
      onChange={(model) => set({ model })}
    />
  );
}

function ChatGPTAccountRow({ cg }: { cg: ChatGPTPlan }) {
  const [busy, setBusy] = useState(false);
  // The status may be missing by its type, so the fallback object keeps the destructuring from
  // failing.
  const { account, limitedUntil } = cg.status ?? {};
  const disconnect = async () => {
    setBusy(true);
    await cg.disconnect();
    setBusy(false);
  };
  // The account's name is preferred as the title, and the email then moves to the line below. With
  // an email alone, it becomes the title and is not repeated.
  return (
    <div className="qn-plan-account">
      <ChatGPTTile />
      <div className="qn-plan-account__text">
        <b>{account?.name || account?.email || 'ChatGPT account'}</b>
        <span className="qn-plan-account__meta" data-limited={limitedUntil ? '' : undefined}>
          {limitedUntil ? 'Connected · usage limit reached' : 'Connected'}
          {account?.name && account.email && ` · ${account.email}`}
        </span>
      </div>
      <Button size="sm" variant="ghost" loading={busy} onClick={disconnect}>
        Disconnect
      </Button>
    </div>
  );
}

interface RemoteFormProps extends FormProps {
  /**
   * The name to show in the texts, already with a fallback from the caller.
   */
  computer: string;
}

/** A brain on the plan that another computer's desktop app is signed in to. */
export const RemoteChatGPTBrainForm = ({ draft, set, computer }: RemoteFormProps) => (
  <>
    <StatusLine tone="muted">
      Your ChatGPT plan runs in the Tembrel desktop app on {computer}, with the ChatGPT sign-in
      there. This device uses it through {computer} while Tembrel is open there.
    </StatusLine>
    <NameField draft={draft} set={set} />
    <TextField
      label="Model"
      readOnly
      value={draft.model}
      hint={`Picked in the desktop app on ${computer}`}
    />
  </>
);
