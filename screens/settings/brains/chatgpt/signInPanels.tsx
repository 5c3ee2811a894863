/*
 * Shows the two stages of connecting a ChatGPT plan: an invitation worded after the current
 * status, then the wait while the listener signs in at ChatGPT. Both get the plan from the caller
 * and act through its `begin`, `paste` and `cancel`; only the address being typed and its busy
 * flag live here. The wait always offers a field for pasting the address by hand, because the way
 * back may not work by itself.
 */
import { type FormEvent, useState } from 'react';
import { Button, Hint, Icon, OutsideLink, TextField, useMediaQuery } from '@/components';
import { isNative } from '@/core/platform';
import type { ChatgptStart, ChatgptStatus } from '@/core/server';
import { ChatGPTButton } from './planParts';
import type { ChatGPTPending } from './planSignIn';
import type { ChatGPTPlan } from './useChatGPTPlan';

/** Asks again for a leave that the listener withheld. */
export const startOptions = (status: ChatgptStatus | undefined): ChatgptStart =>
  status?.status === 'not_enabled' ? { reconsent: true } : {};

/**
 * Any other status, including none at all, gets the general invitation.
 */
function introTexts({ status, account }: ChatgptStatus): { title: string; text: string } {
  switch (status) {
    case 'not_enabled':
      return {
        title: 'ChatGPT plan use is off for Tembrel',
        text: `You signed in${account?.email ? ` as ${account.email}` : ''} but did not allow Tembrel to use your plan. Turn it on, or use an API key brain instead.`,
      };
    case 'expired':
      return {
        title: 'Your ChatGPT sign-in expired',
        text: 'ChatGPT ended the sign-in, or Tembrel was removed in ChatGPT settings. Continue with ChatGPT to connect again.',
      };
    default:
      return {
        title: 'Use your ChatGPT plan',
        text: 'Complete eligible AI requests in this app with usage included in your ChatGPT plan or credits balance. Works with eligible paid plans such as Plus and Pro. Tembrel itself never charges you.',
      };
  }
}

export function ChatGPTIntro({ cg }: { cg: ChatGPTPlan }) {
  // Before the first answer there is no status; the empty object then leads to the default texts
  // and to plain start options.
  const { status = {}, starting, begin } = cg;
  const { account } = status;
  const { title, text } = introTexts(status);
  // The email comes before the name; with neither, the hint about the last connection is left out.
  const last = account?.email || account?.name;
  return (
    <section className="qn-plan-panel">
      <h3>{title}</h3>
      <p>{text}</p>
      <ChatGPTButton
        variant="primary"
        loading={starting}
        onClick={() => begin(startOptions(status))}
      />
      {account && status.status !== 'not_enabled' && (
        <Button
          size="sm"
          variant="ghost"
          disabled={starting}
          onClick={() => begin({ fresh: true })}
        >
          Use a different ChatGPT account
        </Button>
      )}
      {last && status.status === 'signed_out' && <Hint>Last connected: {last}.</Hint>}
    </section>
  );
}

/** How the sign-in gets back from ChatGPT, as far as it does so by itself. */
function wayBack({ local, start }: ChatGPTPending, onTouch: boolean): string {
  // The texts end in a space because the next sentence follows directly in the markup; an empty
  // one leaves no gap.
  if (local) return 'Tembrel comes back by itself. ';
  return start.listening && !isNative && !onTouch
    ? 'On the computer that runs Tembrel this finishes by itself. '
    : '';
}

interface WaitProps {
  cg: ChatGPTPlan;
  pending: ChatGPTPending;
}

export function ChatGPTSignInWait({ cg, pending }: WaitProps) {
  const [address, setAddress] = useState('');
  const [busy, setBusy] = useState(false);
  // A coarse main pointer, such as a finger, counts as a touch device.
  const onTouch = useMediaQuery('(pointer: coarse)');
  const connect = async (event: FormEvent) => {
    // Without this the browser would submit the form itself and reload the page.
    event.preventDefault();
    // A submit while an address is still being checked is dropped, as is one of nothing but
    // spaces.
    if (busy || !address.trim()) return;
    setBusy(true);
    // `paste` reports a failure through the plan's `error` and resolves to false instead of
    // throwing, so the busy flag is cleared either way. The address stays in the field for another
    // try.
    await cg.paste(address.trim());
    setBusy(false);
  };
  return (
    <section className="qn-plan-panel" aria-live="polite">
      <h3>
        <Icon name="spinner" size={18} className="qn-plan-spinner" /> Finish signing in in the
        ChatGPT tab
      </h3>
      {pending.blocked && (
        <p>
          Your browser blocked the new tab.{' '}
          <OutsideLink href={pending.start.authorizeUrl}>Open the ChatGPT sign-in</OutsideLink>
        </p>
      )}
      <ol>
        <li>Sign in to ChatGPT and allow Tembrel to use your plan.</li>
        <li>
          {wayBack(pending, onTouch)}If the tab then shows a page that cannot be reached, copy its
          address (it starts with <code>http://127.0.0.1</code>) and paste it here.
        </li>
      </ol>
      <form className="qn-field-row" onSubmit={connect}>
        <TextField
          label="Address from the ChatGPT tab"
          placeholder="http://127.0.0.1:1455/auth/callback?code=..."
          spellCheck={false}
          autoComplete="off"
          value={address}
          onChange={setAddress}
        />
        <Button type="submit" variant="primary" loading={busy} disabled={!address.trim()}>
          Connect
        </Button>
      </form>
      <Button size="sm" variant="ghost" onClick={cg.cancel}>
        Cancel
      </Button>
    </section>
  );
}
