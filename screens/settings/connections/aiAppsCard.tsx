/*
 * Draws the card where a listener makes, copies and deletes the connection URLs for AI assistants.
 * The outer component leaves the decision whether there is an account to `OwnCard` and puts the
 * real card inside it. That card shows the server's list and never edits it locally: making or
 * deleting a connection goes to the server first and then asks for the list again. Whether the
 * hosts use the notes is a separate setting in the settings store, so switching it off leaves the
 * connections alone. The guides below the list come from the fixed texts.
 */
import { type FormEvent, Fragment, useState } from 'react';
import {
  AccountCard,
  AccountHint,
  Button,
  ConfirmSheet,
  CopyButton,
  IconButton,
  Row,
  runAction,
  TextField,
  Toggle,
  timeAgo,
} from '@/components';
import { type Connector, serverConnectors } from '@/core/server';
import { countNoun } from '@/core/text';
import { sessionStore, settingsStore } from '@/stores';
import { switchConnections } from '../changeConnections';
import { OwnCard, Unheard, useAccountAnswer } from './accountAnswer';
import { aiAppAbilities, aiAppHowTo } from './aiAppTexts';

/**
 * Spread over both the outer and the inner card, so id, icon and title stay the same whichever one
 * is drawn.
 */
const card = { id: 'ai-apps', icon: 'bot', title: 'AI apps' } as const;
/**
 * Doubles as the status line when the server has answered with an empty list.
 */
const forWhom = 'ChatGPT, Claude, Grok and other assistants';

/** AI assistants that the listener lets talk to the hosts. */
export function AiAppsCard() {
  // Used as the key of `Connections`: another account mounts it afresh, so the mark on a new row
  // and a half-done deletion do not carry over from the previous one.
  const userId = sessionStore(({ session }) => session?.user.id);
  return (
    <OwnCard
      {...card}
      status={forWhom}
      about="Let your AI assistant send notes and segments to your hosts. Needs an account on your Tembrel server."
    >
      <Connections key={userId} />
    </OwnCard>
  );
}

function Connections() {
  const { data, error, loading, reload } = useAccountAnswer(serverConnectors.list);
  // A setting that was never stored counts as on; nothing but an explicit `false` switches it off.
  const isUsed = settingsStore(({ settings }) => settings.connections.aiApps?.enabled !== false);
  // The id is kept, not the connector, because the row to mark comes from the reloaded list.
  // Making a second connection moves the mark to that one.
  const [madeId, setMadeId] = useState<string>();
  // `undefined` means the sheet is closed. The whole connector is kept so that the sheet can name
  // it.
  const [deleting, setDeleting] = useState<Connector>();
  // An empty list is enough for drawing rows, but it hides whether the server has answered. The
  // status text and `isFirst` therefore look at `data` itself.
  const connectors = data?.connectors ?? [];

  const remove = async () => {
    // With nothing chosen this yields `undefined`. Any falsy result ends here: the choice stays as
    // it is and the list is not fetched again.
    const removed = await runAction(async () => deleting && serverConnectors.remove(deleting.id));
    if (!removed) return;
    setDeleting(undefined);
    reload();
  };

  return (
    <AccountCard
      {...card}
      tone={connectors.length > 0 ? 'ok' : 'neutral'}
      status={statusText(data?.connectors, error)}
    >
      <p>
        Your assistant can see what is playing and talk to your hosts: {aiAppAbilities}. The hosts
        use it in the next break.
      </p>
      <Toggle
        label="Use notes from AI apps on air"
        description="Off = the hosts ignore the inbox; connections stay."
        checked={isUsed}
        onChange={(enabled) => switchConnections(() => ({ aiApps: { enabled } }))}
      />
      {!data && <Unheard error={error} loading={loading} onRetry={reload} what={card.title} />}
      {connectors.map((connector) => (
        <ConnectorRow
          key={connector.id}
          connector={connector}
          isNew={connector.id === madeId}
          onDelete={() => setDeleting(connector)}
        />
      ))}
      <NewConnection
        isFirst={data?.connectors.length === 0}
        onMade={({ id }) => {
          // Set before the reload, so the row is already marked as new when it first appears.
          setMadeId(id);
          reload();
        }}
      />
      <div className="qn-how-to">
        {aiAppHowTo.map(({ assistant, steps }) => (
          <details key={assistant}>
            <summary>Connect {assistant}</summary>
            <ol>
              {steps.map(({ text, bold }) => (
                <li key={text}>
                  <WithBold text={text} bold={bold} />
                </li>
              ))}
            </ol>
          </details>
        ))}
      </div>
      <AccountHint>
        The URL is the key: anyone who has it can send notes to your hosts, so share it only with
        your assistant. These apps connect from the internet, so your server needs a public{' '}
        <b>https</b> address. Delete a connection to cut it off.
      </AccountHint>
      <ConfirmSheet
        open={deleting !== undefined}
        onClose={() => setDeleting(undefined)}
        title={`Delete ${deleting?.name || 'connection'}?`}
        description="The app loses access right away. Make a new connection to add it back."
        confirmLabel="Delete"
        danger
        onConfirm={remove}
      />
    </AccountCard>
  );
}

/**
 * The list is looked at before the error, so a list that is there still counts when an error is
 * there too. No list and no error gives “Checking…”, no list with an error “Not checked”, an empty
 * list the general text, and two connections their count.
 */
function statusText(connectors: Connector[] | undefined, error: unknown): string {
  if (!connectors) return error === undefined ? 'Checking…' : 'Not checked';
  return connectors.length > 0 ? countNoun(connectors.length, 'connection') : forWhom;
}

interface ConnectorRowProps {
  connector: Connector;
  isNew: boolean;
  onDelete(): void;
}

/**
 * Without a URL there is nothing to copy, so the copy button is left out while the delete button
 * stays. The full URL is also the tooltip of its text.
 */
const ConnectorRow = ({
  connector: { name, url, lastUsedAt },
  isNew,
  onDelete,
}: ConnectorRowProps) => (
  <Row
    className="qn-connector"
    leading="bot"
    title={isNew ? `${name} · new` : name}
    subtitle={
      <>
        <span className="qn-connector__url" title={url}>
          {url}
        </span>
        <span>{lastUsedAt ? `Last used ${timeAgo(lastUsedAt)}` : 'Not used yet'}</span>
      </>
    }
    trailing={
      <>
        {url && <CopyButton text={url} label="Copy URL" of={name} />}
        <IconButton icon="trash" label={`Delete ${name}`} onClick={onDelete} />
      </>
    }
  />
);

interface NewConnectionProps {
  /**
   * True once the server has said that there are none, not while the answer is still awaited. The
   * button is then the primary one.
   */
  isFirst: boolean;
  onMade(made: Connector): void;
}

/**
 * Keeps the typed name and the running request to itself and hands the made connector up through
 * `onMade`, which marks it and reloads the list.
 */
function NewConnection({ isFirst, onMade }: NewConnectionProps) {
  const [name, setName] = useState('');
  const [creating, setCreating] = useState(false);
  const create = async (event: FormEvent) => {
    // Without this the browser would submit the form itself and load the page anew.
    event.preventDefault();
    // Stops a second submit, for example by the Enter key, from making another connection while
    // the first is under way.
    if (creating) return;
    setCreating(true);
    await runAction(async () => {
      // A name of nothing but spaces trims to an empty text and becomes “AI app”.
      onMade(await serverConnectors.create(name.trim() || 'AI app'));
      // `name` is the text as it was on submit. If “Claude” was sent and the field says “Claude 2”
      // by now, the newer text stays. A failed request never gets here, so the name is still there
      // for another try.
      setName((now) => (now === name ? '' : now));
    });
    setCreating(false);
  };
  return (
    <form className="qn-connector-new" onSubmit={create}>
      <TextField
        label="Connection name"
        placeholder="Name it (ChatGPT, Claude ...)"
        maxLength={60}
        value={name}
        onChange={setName}
      />
      <Button
        type="submit"
        variant={isFirst ? 'primary' : 'secondary'}
        icon="plus"
        loading={creating}
      >
        New connection
      </Button>
    </form>
  );
}

/** A text with some of its words in bold, given in their order. */
function WithBold({ text, bold }: { text: string; bold: readonly string[] }) {
  // One entry per bold word, with the plain text that goes before it.
  const parts: { words: string; before: string }[] = [];
  let at = 0;
  for (const words of bold) {
    // Searching from `at` finds a word that occurs twice at its next place, not at its first. In
    // “Choose Create, name it …” the word “Create” starts at 7, so “Choose ” goes before it and
    // the next search starts at 13.
    const start = text.indexOf(words, at);
    parts.push({ words, before: text.slice(at, start) });
    at = start + words.length;
  }
  // What follows the last bold word is added at the end. With no bold words `at` is still 0, so
  // that is the whole text.
  return (
    <>
      {parts.map(({ words, before }) => (
        <Fragment key={words}>
          {before}
          <b>{words}</b>
        </Fragment>
      ))}
      {text.slice(at)}
    </>
  );
}
