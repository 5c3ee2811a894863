/*
 * Shows the entries that notionClient.activity returns as a short log, with an undo button on
 * those that still allow it. NotionLog loads the list, cuts it to the first few and hands its undo
 * down to the rows. A row calls that with its own entry and stays busy until the promise settles.
 * Nothing is edited locally: after an undo the list is loaded again, and the row's new state comes
 * from that answer.
 */
import { type ReactNode, useState } from 'react';
import { Badge, Button, errorText, runAction, timeAgo } from '@/components';
import { deleteKv } from '@/core/db';
import { type NotionActivity, notionCacheKey, notionClient } from '@/core/server';
import { formatTime } from '@/core/text';
import { LogList, LogRow } from '../logRow';
import { useAccountAnswer } from './accountAnswer';

const shownAtFirst = 5;

/**
 * Keyed by the source type, so a source added there without a label here fails to compile.
 */
const notionSourceLabels: Record<NotionActivity['source'], string> = {
  call: 'You asked on air',
  app: 'Your AI app asked',
  recap: 'Daily recap',
};

/** What the hosts wrote into the listener's Notion, and the way to take it back. */
export function NotionLog() {
  const { data, error, reload } = useAccountAnswer(notionClient.activity);
  // While this is false the list is cut at shownAtFirst; when true, slice gets an undefined end
  // and returns every item.
  const [showAll, setShowAll] = useState(false);
  // Empty while loading as well as when there are no entries, so the markup also checks data
  // before it says "Nothing yet".
  const items = data?.items ?? [];

  const undo = ({ id }: NotionActivity) =>
    runAction(
      async () => {
        // Has to succeed first: if it throws, the stored value and the list stay as they are.
        await notionClient.undo(id);
        await deleteKv(notionCacheKey);
        reload();
      },
      { success: 'Removed from your Notion' },
    );

  return (
    <section className="qn-rights">
      <h4>What your hosts added</h4>
      {error !== undefined && <p role="status">{errorText(error)}</p>}
      {!data && error === undefined && (
        <div className="qn-connections__room qn-connections__room--log" />
      )}
      {items.length > 0 && (
        <LogList>
          {items.slice(0, showAll ? undefined : shownAtFirst).map((item) => (
            <NotionActionRow key={item.id} a={item} onUndo={undo} />
          ))}
        </LogList>
      )}
      {data && items.length === 0 && <p>Nothing yet. Try a call: “Add oat milk to my list.”</p>}
      {items.length > shownAtFirst && (
        <Button
          size="sm"
          variant="ghost"
          className="qn-connections__start"
          onClick={() => setShowAll(!showAll)}
        >
          {showAll ? 'Show less' : `Show all ${items.length}`}
        </Button>
      )}
    </section>
  );
}

interface NotionActionRowProps {
  a: NotionActivity;
  onUndo(item: NotionActivity): Promise<unknown>;
}

function NotionActionRow({ a, onUndo }: NotionActionRowProps) {
  const { kind, text, status, canUndo } = a;
  const [busy, setBusy] = useState(false);
  const undo = async () => {
    setBusy(true);
    await onUndo(a);
    setBusy(false);
  };
  const badges: Record<string, ReactNode> = {
    undone: <Badge>Undone</Badge>,
    failed: <Badge tone="danger">Not added</Badge>,
  };
  // A badge wins over canUndo. Any other status gets the button only when canUndo is set, and
  // otherwise nothing.
  const end =
    badges[status] ??
    (canUndo && (
      <Button
        size="sm"
        variant="ghost"
        icon="undo"
        loading={busy}
        aria-label={`Undo: ${text}`}
        onClick={undo}
      >
        Undo
      </Button>
    ));
  return (
    <LogRow
      icon={kind === 'todo' ? 'square-check' : 'note'}
      tone={status === 'failed' ? 'danger' : undefined}
      title={text}
      lines={[aboutText(a)]}
      undone={status === 'undone'}
      trailing={end}
    />
  );
}

function aboutText({ status, error, source, at, pageTitle }: NotionActivity): string {
  if (status === 'failed') return `Not added: ${error || 'something went wrong'}`;
  const ago = timeAgo(at);
  const when = ago === 'just now' ? ago : formatTime(at, { hour: 'numeric', minute: '2-digit' });
  // The filter drops a missing page title with its separator: a fresh call entry without one reads
  // "You asked on air · just now".
  return [notionSourceLabels[source], when, pageTitle].filter(Boolean).join(' · ');
}
