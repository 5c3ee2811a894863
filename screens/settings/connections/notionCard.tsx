/*
 * Shows the Notion connection as the server reports it: no answer yet, not set up, not connected,
 * or connected with NotionConnected inside. The server's answer leads, and an effect copies its
 * connected flag into the settings. Word of a change comes in three ways, through the notion query
 * in the route, the client's change event and the app waking up, and each ends in a reload. The
 * first two also set justConnected on success, which lets NotionConnected begin with picking
 * pages.
 */
import { useEffect, useState } from 'react';
import {
  AccountActions,
  AccountCard,
  AccountHint,
  Button,
  navigate,
  routeStore,
  toast,
} from '@/components';
import { deleteKv } from '@/core/db';
import { onAppWake } from '@/core/platform';
import { type NotionChoice, notionCacheKey, notionClient, notionErrorText } from '@/core/server';
import { sessionStore, settingsStore } from '@/stores';
import { changeConnections } from '../changeConnections';
import { OwnCard, UnheardCard, useAccountAnswer } from './accountAnswer';
import { connectNotion, NotionConnected } from './notionConnected';

const card = { id: 'notion', icon: 'note', title: 'Notion' } as const;

/** The listener's Notion pages: what the hosts read there, and where they write. */
export function NotionCard() {
  // Used as the key of Notion, so justConnected and the server's answer don't pass from one user
  // to the next.
  const userId = sessionStore(({ session }) => session?.user.id);
  return (
    <OwnCard
      {...card}
      status="Your notes and to-dos on air"
      about="Your hosts can mention your Notion to-dos and add notes when you ask. Needs an account on your Tembrel server."
    >
      <Notion key={userId} />
    </OwnCard>
  );
}

const tellFailure = (text: string) => toast.error('Notion was not connected', text);

function Notion() {
  const { data: status, error, loading, reload } = useAccountAnswer(notionClient.status);
  const [justConnected, setJustConnected] = useState(false);
  // Undefined until the server has answered, which isn't the same as false.
  const connected = status?.connected;

  // The hosts look at the settings, not at the server.
  const mirrored = settingsStore(({ settings }) => settings.connections.notion?.connected === true);
  useEffect(() => {
    // Without an answer nothing is written, or a slow server would mark Notion as not connected.
    // Once the settings agree with the server the effect stops here, so its own write doesn't set
    // it off again.
    if (connected === undefined || connected === mirrored) return;
    changeConnections(() => ({ notion: { connected } })).catch((error) =>
      console.warn('[tembrel] notion connection', error),
    );
  }, [connected, mirrored]);

  const back = routeStore(({ query }) => query.notion);
  useEffect(() => {
    const tellSuccess = () => {
      toast.success('Notion connected', 'Now pick what your hosts can read and where they write.');
      setJustConnected(true);
    };
    // From the route itself: it may have been told since this was drawn.
    const result = routeStore.getState().query.notion;
    // Both are needed: back makes the effect run, and result is what the route holds now. When the
    // query is already gone, a repeated run tells nothing a second time.
    if (back && result) {
      // Replaces the history entry, so the Back button doesn't lead to the same result again.
      navigate('/settings/connections', { replace: true });
      if (result === 'connected') tellSuccess();
      else tellFailure(notionErrorText(result));
      reload();
    }
    // The function that on returns is the effect's cleanup, so there is one listener at a time
    // even when the effect runs again.
    return notionClient.on('change', ({ connected, error }) => {
      // An error wins over connected. An event with neither brings no toast, only the reload.
      if (error) tellFailure(error);
      else if (connected) tellSuccess();
      reload();
    });
  }, [back, reload]);

  // Notion may have opened in a tab of its own, whose end no one tells this page.
  useEffect(() => onAppWake(reload), [reload]);

  if (!status) {
    return (
      <UnheardCard
        {...card}
        error={error}
        loading={loading}
        onRetry={reload}
        room={mirrored ? 'notion' : 'no-notion'}
      />
    );
  }
  // Comes before the check of connected, so a server without Notion set up doesn't offer a Connect
  // button.
  if (!status.configured) {
    return (
      <AccountCard {...card} status="Not set up on this server">
        <AccountHint>
          The server owner can turn on Notion by creating a Notion connection (see the self-hosting
          guide).
        </AccountHint>
      </AccountCard>
    );
  }
  if (!connected) {
    return (
      <AccountCard {...card} status="Not connected">
        <p>
          Your hosts mention open to-dos and notes from the pages you pick, and add things when you
          ask (“add oat milk to my list”).
        </p>
        <AccountActions>
          <Button variant="primary" onClick={connectNotion}>
            Connect Notion
          </Button>
        </AccountActions>
        <AccountHint>
          Notion asks which pages Tembrel may see. Pick the ones your hosts can read and one where
          they can add notes.
        </AccountHint>
      </AccountCard>
    );
  }

  const save = async (change: NotionChoice) => {
    // Must finish before the cache is deleted: a reader in between would otherwise fill it again
    // from the old pages. A failure goes on to the caller and skips the steps below.
    await notionClient.saveSettings(change);
    // The next one who reads the notes fetches those of the new pages.
    if (change.read) await deleteKv(notionCacheKey);
    reload();
  };
  // The default covers a missing name, and the || 'Notion' further down covers an empty one.
  const { name = 'Notion', icon } = status.workspace ?? {};
  // The icon is put into plain text, so one that starts with http is dropped, while an emoji gets
  // a space after it.
  const emoji = icon && !icon.startsWith('http') ? `${icon} ` : '';
  return (
    <AccountCard
      {...card}
      tone="ok"
      status={`Connected to ${emoji}${name || 'Notion'}`}
      badge={{ label: 'Connected', tone: 'ok', dot: true }}
    >
      <NotionConnected
        settings={status.settings ?? { read: [] }}
        connectedAt={status.connectedAt}
        pickFirst={justConnected}
        onPicking={() => setJustConnected(false)}
        onSave={save}
      />
    </AccountCard>
  );
}
