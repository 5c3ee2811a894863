/*
 * Lets the listener pick the pages the hosts read, or the single page they write to, in one sheet
 * whose mode decides which. Typed text settles first, then starts a search, and its answer becomes
 * a list of checkboxes or radio buttons. Picks live in the sheet's own state, apart from the
 * search results, so they survive a new search. Nothing reaches the caller until Save, which sends
 * one change through onSave and closes the sheet only if that succeeds.
 */
import { useEffect, useState } from 'react';
import {
  Button,
  errorText,
  Icon,
  Sheet,
  Skeleton,
  StatusLine,
  TextField,
  Toggle,
  useAsync,
} from '@/components';
import { type NotionChoice, type NotionPage, notionClient } from '@/core/server';

export type PickedPage = Pick<NotionPage, 'id' | 'type'>;

/**
 * Holds in three places: the sheet's description, the cut in toggle and the disabling of unpicked
 * rows once it is reached.
 */
const notionReadLimit = 5;
const typingPauseMs = 350;

interface NotionPagePickerProps {
  open: boolean;
  mode: 'read' | 'write';
  /**
   * Read once, as the starting picks when the picker mounts; like newPage, a later change of this
   * prop doesn't reach the state.
   */
  selected: readonly PickedPage[];
  /** Whether the hosts get a page of their own inside the picked one. */
  newPage: boolean;
  onClose(): void;
  onSave(change: NotionChoice): Promise<void>;
  onShareMore(): void;
}

export function NotionPagePicker(props: NotionPagePickerProps) {
  const { open, mode, onClose, onSave, onShareMore } = props;
  const isRead = mode === 'read';
  // With its type: a database that the search no longer shows must not become a page.
  const [picked, setPicked] = useState(() =>
    props.selected.map(({ id, type }): PickedPage => ({ id, type })),
  );
  const [newPage, setNewPage] = useState(props.newPage);
  const [text, setText] = useState('');
  const [error, setError] = useState('');
  const [busy, setBusy] = useState(false);
  // Trimmed before it settles, so a space typed at the end starts no new search.
  const search = useSettled(text.trim(), typingPauseMs);
  const pages = useAsync(() => notionClient.pages(search), [search]);
  // Writing needs a page, so databases are left out in that mode. Undefined means no answer yet
  // (skeletons or the error), while an empty array means the search found nothing to offer.
  const items = pages.data?.items.filter(({ type }) => isRead || type === 'page');

  const toggle = ({ id, type }: NotionPage) => {
    // Radio behaviour: the new pick replaces the old one, and picking the same page again changes
    // nothing.
    if (!isRead) return setPicked([{ id, type }]);
    // Works from the latest picks. A picked id is taken out; a new one goes to the end, so with
    // five already there the slice drops the sixth and keeps the earlier ones.
    setPicked((now) =>
      now.some((one) => one.id === id)
        ? now.filter((one) => one.id !== id)
        : [...now, { id, type }].slice(0, notionReadLimit),
    );
  };
  // An empty read selection is saved as an empty list, which is how all pages are deselected.
  // Write mode needs one page, and Save is disabled without it.
  const save = async () => {
    const [page] = picked;
    setBusy(true);
    setError('');
    try {
      if (isRead) await onSave({ read: picked });
      else if (page) await onSave({ write: { id: page.id, mode: newPage ? 'new' : 'direct' } });
      // Inside the try, so a failed save leaves the sheet open with the picks intact and the error
      // shown below them.
      onClose();
    } catch (error) {
      setError(errorText(error));
    } finally {
      setBusy(false);
    }
  };

  return (
    <Sheet
      open={open}
      onClose={() => {
        // Dismissing the sheet is ignored during a save, as Cancel is disabled then; the result
        // still has a place to appear.
        if (!busy) onClose();
      }}
      title={isRead ? 'Pages your hosts can read' : 'Where your hosts write'}
      description={
        isRead
          ? `Pick up to ${notionReadLimit}. Your hosts mention open to-dos, headings and recent changes from them.`
          : 'Pick one page. Your hosts only add their own notes there and never change what you wrote.'
      }
      footer={
        <>
          <Button variant="ghost" disabled={busy} onClick={onClose}>
            Cancel
          </Button>
          <Button
            variant="primary"
            loading={busy}
            disabled={!isRead && picked.length === 0}
            onClick={save}
          >
            Save
          </Button>
        </>
      }
    >
      <div className="qn-pages">
        <TextField
          label="Search your shared pages"
          type="search"
          icon="search"
          placeholder="Search shared pages"
          value={text}
          onChange={setText}
        />
        {!items &&
          (pages.error === undefined ? (
            <>
              <Skeleton height={52} />
              <Skeleton height={52} />
              <Skeleton height={52} />
            </>
          ) : (
            <p role="status">{errorText(pages.error)}</p>
          ))}
        {items && items.length > 0 && (
          <fieldset>
            <legend className="qn-unseen">Shared pages</legend>
            {items.map((item) => {
              // Compared by id, because each search brings new objects for the same page.
              const isPicked = picked.some(({ id }) => id === item.id);
              return (
                <PageItem
                  key={item.id}
                  item={item}
                  kind={isRead ? 'checkbox' : 'radio'}
                  checked={isPicked}
                  disabled={isRead && !isPicked && picked.length >= notionReadLimit}
                  onChange={() => toggle(item)}
                />
              );
            })}
          </fieldset>
        )}
        {items?.length === 0 && (
          <p>
            {search ? 'Nothing shared matches that.' : 'Nothing is shared with Tembrel yet.'} Choose
            more pages on Notion, then come back.
          </p>
        )}
        {!isRead && (
          <Toggle
            label="Make a Tembrel page inside it"
            description="Recommended. Your hosts keep their notes on their own page, so yours stay as they are."
            checked={newPage}
            onChange={setNewPage}
          />
        )}
        <Button size="sm" variant="ghost" icon="external-link" onClick={onShareMore}>
          Share more pages on Notion
        </Button>
        {error && <StatusLine tone="error">{error}</StatusLine>}
      </div>
    </Sheet>
  );
}

/** A value once it has stood still for a while. */
function useSettled(value: string, ms: number): string {
  // Starts with the value as given, so the first search doesn't wait for the pause.
  const [settled, setSettled] = useState(value);
  useEffect(() => {
    const timer = setTimeout(() => setSettled(value), ms);
    // Each change cancels the timer before it. With a pause of 350 ms, keys at 0, 100 and 200 ms
    // cause a single update at 550 ms, with the last text.
    return () => clearTimeout(timer);
  }, [value, ms]);
  return settled;
}

interface PageItemProps {
  item: NotionPage;
  kind: 'checkbox' | 'radio';
  checked: boolean;
  disabled: boolean;
  onChange(): void;
}

function PageItem({ item, kind, checked, disabled, onChange }: PageItemProps) {
  // The icon can be plain text, shown as it is, or an address beginning with "http", which gives
  // way to the built-in page or database icon, as a missing one does.
  const { type, title, icon, edited } = item;
  const isPage = type === 'page';
  return (
    <label className="qn-row qn-row--interactive">
      <span className="qn-row__tile">
        {icon && !icon.startsWith('http') ? (
          icon
        ) : (
          <Icon name={isPage ? 'file-text' : 'database'} size={18} />
        )}
      </span>
      <span className="qn-row__text">
        <span className="qn-row__title">{title}</span>
        <span className="qn-row__subtitle">
          {isPage ? 'Page' : 'Database'}
          {edited && ` · edited ${edited}`}
        </span>
      </span>
      <input
        type={kind}
        name="notion-page"
        checked={checked}
        disabled={disabled}
        onChange={onChange}
      />
    </label>
  );
}
