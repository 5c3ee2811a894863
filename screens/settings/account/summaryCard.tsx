/*
 * Shows who is signed in and how the syncing stands, with buttons to sync at once and to change
 * the name. The status text, the icon and the badge are all drawn from the sync state in the
 * session store. While that state is "choice", the button to sync gives way to one that brings
 * back the open question. The name is edited in a form of its own that takes the place of the
 * Rename button.
 */
import { type FormEvent, useState } from 'react';
import {
  AccountActions,
  AccountAvatar,
  AccountCard,
  Button,
  runAction,
  TextField,
  useNow,
} from '@/components';
import type { SessionUser } from '@/core/server';
import { account, joinQuestionStore, sessionStore } from '@/stores';
import { syncStatusText } from './syncStatusText';

const maxName = 80;

/**
 * Two states have a badge. In the others, such as offline, the status text and the icon have to
 * say it.
 */
const badges = {
  idle: { label: 'Synced', tone: 'ok', dot: true },
  error: { label: 'Problem', tone: 'warm' },
} as const;

/** Who is signed in, and how their records stand. */
export function SummaryCard({ user }: { user: SessionUser }) {
  const sync = sessionStore((state) => state.sync);
  /** Nothing before the first time: the focus comes back to the button only from the form. */
  const [renaming, setRenaming] = useState<boolean>();
  const [busy, setBusy] = useState(false);
  // The clock may be a moment behind the last sync.
  const now = Math.max(useNow(), sync.lastSyncedAt ?? 0);
  const { status } = sync;
  // Idle alone isn't enough: before the first sync there is no lastSyncedAt, and "Synced" would be
  // untrue.
  const badge =
    (status === 'idle' && sync.lastSyncedAt) || status === 'error' ? badges[status] : undefined;

  const syncNow = async () => {
    setBusy(true);
    // No result is read here; how it went shows in the sync state that the card is drawn from.
    await account.sync.syncNow();
    setBusy(false);
  };

  return (
    <AccountCard
      icon={status === 'offline' || status === 'error' ? 'cloud-off' : 'cloud'}
      tone="signal"
      title="Account"
      status={syncStatusText(sync, now)}
      badge={badge}
    >
      <div className="qn-account__who">
        <AccountAvatar name={user.name || user.email || '?'} url={user.avatarUrl} size={64} />
        <p>
          <b>{user.name || 'Your account'}</b>
          <span>{user.email || user.identities?.find(({ label }) => label)?.label}</span>
        </p>
      </div>
      {renaming && <Rename name={user.name} onDone={() => setRenaming(false)} />}
      <p>
        Hosts, stations, brains, voices, your profile and settings sync to every device you sign in
        on. Songs stay on each device.
      </p>
      <AccountActions>
        {status === 'choice' ? (
          <Button onClick={() => joinQuestionStore.setState({ hidden: false })}>Answer now</Button>
        ) : (
          <Button loading={busy} onClick={syncNow}>
            Sync now
          </Button>
        )}
        {!renaming && (
          <Button
            variant="ghost"
            autoFocus={renaming !== undefined}
            onClick={() => setRenaming(true)}
          >
            Rename
          </Button>
        )}
      </AccountActions>
    </AccountCard>
  );
}

/**
 * Mounted only while renaming, so each opening starts from the account's present name and drops
 * what was typed and not saved before. An account without a name starts with an empty field.
 */
function Rename({ name: former = '', onDone }: { name?: string; onDone(): void }) {
  const [name, setName] = useState(former);
  const save = async (event: FormEvent) => {
    event.preventDefault();
    // Spaces around the name are cut off, so a field of nothing but spaces sends an empty name,
    // for which the card shows "Your account".
    const action = () => account.auth.rename(name.trim());
    // After a refusal the form stays with the typed name. On success the parent sets renaming to
    // false, not undefined, which gives the focus to the returning button.
    if (await runAction(action, { success: 'Name saved' })) onDone();
  };
  return (
    <form className="qn-account__rename" onSubmit={save}>
      <TextField
        label="Account name"
        maxLength={maxName}
        autoComplete="name"
        autoFocus
        value={name}
        onChange={setName}
      />
      <Button type="submit" variant="primary">
        Save
      </Button>
    </form>
  );
}
