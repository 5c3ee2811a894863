/*
 * Shows the card for one IMAP mailbox in the connection settings. The account comes from the
 * server through useAccountAnswer, while the flag that lets hosts use it lives in the stored
 * connection settings, so saving and removing touch the server first and the settings second.
 * Mailbox chooses between three views: UnheardCard until there is an answer, SavedMailbox for a
 * configured account, and ImapForm when nothing is saved or the listener is editing. After a save
 * or a removal the server is asked again, and its answer decides the view.
 */
import { useState } from 'react';
import {
  AccountActions,
  AccountCard,
  Button,
  ConfirmSheet,
  errorText,
  runAction,
  StatusLine,
  Toggle,
} from '@/components';
import type { ConnectionSettings } from '@/core/db';
import { googleApi, type ImapAccount, type ImapSettings } from '@/core/server';
import { sessionStore, settingsStore } from '@/stores';
import { changeConnections } from '../changeConnections';
import { OwnCard, UnheardCard, useAccountAnswer } from './accountAnswer';
import { enableEmailSegment } from './enableEmailSegment';
import { ImapForm, testText } from './imapForm';

const card = { icon: 'at-sign', title: 'Other email (IMAP)' } as const;

/** One mailbox besides Gmail. The account server keeps it and reads the mail. */
export function ImapCard() {
  // The user id is the key of Mailbox: when another user signs in, a fresh one is mounted and no
  // editing state carries over.
  const userId = sessionStore(({ session }) => session?.user.id);
  return (
    <OwnCard {...card} status="Sign in to connect a mailbox">
      <Mailbox key={userId} />
    </OwnCard>
  );
}

/**
 * Builds a change for changeConnections. The new email object holds both flags, so gmail has to be
 * copied over or it would be lost: withImap(true) on { gmail: true, imap: false } gives { gmail:
 * true, imap: true }. With nothing stored yet, gmail becomes false.
 */
const withImap =
  (imap: boolean) =>
  ({ email }: ConnectionSettings): ConnectionSettings => ({
    email: { gmail: email?.gmail ?? false, imap },
  });

async function switchMailbox(on: boolean): Promise<void> {
  await changeConnections(withImap(on));
  // Runs only after the setting is stored, so a rejected change leaves the segment alone.
  // Switching off doesn't touch the segment.
  if (on) await enableEmailSegment();
}

type Saved = ImapAccount & ImapSettings;

/**
 * Takes configured as proof for the compiler that the login fields are there, so the code below
 * reads user and host without further checks.
 */
const isSaved = (account: ImapAccount): account is Saved => account.configured;

function Mailbox() {
  const { data: account, error, loading, reload } = useAccountAnswer(googleApi.imap.get);
  const isOn = settingsStore(({ settings }) => settings.connections.email?.imap === true);
  // Has three states: undefined until the form is first opened or closed, true while editing,
  // false once it has closed. Only false makes SavedMailbox focus its Edit button, so the first
  // draw doesn't grab the keyboard.
  const [editing, setEditing] = useState<boolean>();
  if (!account) {
    return (
      <UnheardCard
        {...card}
        error={error}
        loading={loading}
        onRetry={reload}
        room={isOn ? 'mailbox' : 'mail-form'}
      />
    );
  }
  const saved = isSaved(account) ? account : undefined;
  const badge = isOn ? ({ label: 'On', tone: 'ok', dot: true } as const) : { label: 'Paused' };
  // After a first save, saved is still undefined at this point, so SavedMailbox can only appear
  // once reload brings a configured account.
  const afterSave = () => {
    setEditing(false);
    reload();
  };
  return (
    <AccountCard
      {...card}
      tone={saved && isOn ? 'ok' : 'neutral'}
      status={
        saved ? `${saved.user} on ${saved.host}` : 'Fastmail, iCloud, Outlook, your own mail server'
      }
      badge={saved && badge}
    >
      {saved && !editing ? (
        <SavedMailbox
          account={saved}
          isOn={isOn}
          wasEdited={editing === false}
          onEdit={() => setEditing(true)}
          onRemoved={reload}
        />
      ) : (
        <ImapForm
          account={saved}
          onSave={async (form) => {
            // The server comes first: if it refuses the login, this throws and the setting isn't
            // switched on for a mailbox that was not saved. Saving also turns a paused mailbox on
            // again.
            const { unread = 0 } = await googleApi.imap.save(form);
            await changeConnections(withImap(true));
            return unread;
          }}
          onSaved={afterSave}
          onCancel={() => setEditing(false)}
        />
      )}
    </AccountCard>
  );
}

interface SavedMailboxProps {
  account: Saved;
  isOn: boolean;
  /** The form has just closed, and the keyboard goes on from here. */
  wasEdited: boolean;
  onEdit(): void;
  onRemoved(): void;
}

function SavedMailbox({ account, isOn, wasEdited, onEdit, onRemoved }: SavedMailboxProps) {
  const [checking, setChecking] = useState(false);
  const [found, setFound] = useState<{ tone: 'ok' | 'error'; text: string }>();
  const [removing, setRemoving] = useState(false);

  const check = async () => {
    // Picks the four login fields and sends no password along, since the server holds the one for
    // the saved account.
    const { host, port, secure, user } = account;
    setChecking(true);
    // Drops the last result, so it can't be taken for the answer to this check.
    setFound(undefined);
    try {
      setFound({
        tone: 'ok',
        text: testText(await googleApi.imap.test({ host, port, secure, user })),
      });
    } catch (error) {
      setFound({ tone: 'error', text: errorText(error) });
    }
    setChecking(false);
  };
  const remove = async () => {
    const removed = await runAction(async () => {
      await googleApi.imap.remove();
      await changeConnections(withImap(false));
    });
    // If either step failed, the sheet stays open for another try and the parent isn't told of a
    // removal.
    if (!removed) return;
    setRemoving(false);
    onRemoved();
  };

  return (
    <>
      <Toggle
        label="Hosts mention new mail"
        description="Unread mail in the inbox, flagged mail first. Hosts say who wrote and what it is about, and read a message when it matters or when you ask on a call-in."
        checked={isOn}
        onChange={(on) => runAction(() => switchMailbox(on))}
      />
      {found && <StatusLine tone={found.tone}>{found.text}</StatusLine>}
      <AccountActions>
        <Button loading={checking} aria-label="Check this mailbox" onClick={check}>
          Check
        </Button>
        <Button
          variant="ghost"
          aria-label="Edit this mailbox"
          autoFocus={wasEdited}
          onClick={onEdit}
        >
          Edit
        </Button>
        <Button variant="ghost" aria-label="Remove this mailbox" onClick={() => setRemoving(true)}>
          Remove
        </Button>
      </AccountActions>
      <ConfirmSheet
        open={removing}
        onClose={() => setRemoving(false)}
        title="Remove this mailbox?"
        description="The server forgets the address and password."
        confirmLabel="Remove"
        danger
        onConfirm={remove}
      />
    </>
  );
}
