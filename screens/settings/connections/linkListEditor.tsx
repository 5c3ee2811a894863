/*
 * Edits a list of calendar or feed links that the parent owns: urls come in as props, and changes
 * go back through onChange and onRemove. Typed links and suggestions take the same path through
 * add, which normalises the link, skips one that is already listed, checks its content and only
 * then stores it. The component's own state is the draft text, the error at the field and the busy
 * flag that lets one link through at a time.
 */
import { useRef, useState } from 'react';
import { Button, errorText, IconButton, Row, TextField, toast, useKeptFocus } from '@/components';
import { feedName, type NewsFeed } from '@/core/headsup';
import { checkFeedContent, type FeedKind, normaliseFeedUrl } from './feedLinks';

interface LinkListEditorProps {
  kind: FeedKind;
  urls: readonly string[];
  /** Changes the list as it is stored by then: checking a link takes its time. */
  onChange(change: (urls: readonly string[]) => string[]): Promise<unknown>;
  /** Removing needs no check, and a failure is told by the one who stores it. */
  onRemove(url: string): void;
  placeholder: string;
  suggestions?: readonly NewsFeed[];
  /** With so many links there is nothing more to add. */
  max?: number;
}

/**
 * Indexed by kind, so a further FeedKind needs its own entry here.
 */
const texts = {
  ics: { label: 'Calendar link', add: 'Add calendar', added: 'Calendar added' },
  rss: { label: 'Feed link', add: 'Add feed', added: 'Feed added' },
};

/** The listener's links to calendars or feeds. One is added only after it was read. */
export function LinkListEditor(props: LinkListEditorProps) {
  const { kind, urls, onChange, onRemove, placeholder, suggestions = [], max } = props;
  const [text, setText] = useState('');
  const [error, setError] = useState('');
  const [busy, setBusy] = useState(false);
  // The container has tabIndex -1 so that script can focus it; a removed row takes its focused
  // button with it.
  const links = useRef<HTMLDivElement>(null);
  useKeptFocus(links, '.qn-links__one, .qn-links__add');

  const add = async (given: string) => {
    // The busy check matters for the suggestions too, because their buttons aren't disabled while
    // a link is being checked.
    if (busy || !given.trim()) return;
    // What is typed while a link is checked stays.
    const clear = () => setText((now) => (now === given ? '' : now));
    setError('');
    let url: string;
    try {
      // Throws for text it can't turn into a link. The listener then sees the message below, and
      // nothing is fetched.
      url = normaliseFeedUrl(given);
    } catch {
      setError('Enter a full link, starting with https://');
      return;
    }
    // Compared after normalising, so a different spelling that comes down to the same url counts
    // as a duplicate: the field is emptied without a fetch or a message.
    if (urls.includes(url)) return clear();
    setBusy(true);
    try {
      await checkFeedContent(kind, url);
      // The Set covers a link that got into the stored list during the check: ["a", "b"] plus "b"
      // stays ["a", "b"].
      await onChange((stored) => [...new Set([...stored, url])]);
      // For a suggestion, given is its url and not the draft, so a half-typed link stays in the
      // field.
      clear();
      toast.success(texts[kind].added);
    } catch (error) {
      setError(errorText(error));
    } finally {
      // Runs after a failure as well; otherwise busy would stay on and add would turn down every
      // later link.
      setBusy(false);
    }
  };

  const names = urls.map(feedName);
  // Compares exact urls: a suggestion is offered until that same url is in the list, and comes
  // back when it is removed.
  const offered = suggestions.filter(({ url }) => !urls.includes(url));
  return (
    <div className="qn-links" ref={links} tabIndex={-1}>
      {urls.map((url, i) => {
        // Two links can come out with the same name. For names ["News", "News"] the count is 2, so
        // each Remove button is labelled with its url to tell them apart.
        const name = names[i] ?? url;
        const isOnlyOne = names.filter((other) => other === name).length === 1;
        return (
          <Row
            key={url}
            className="qn-links__one"
            leading="link"
            title={name}
            subtitle={url}
            trailing={
              <IconButton
                icon="close"
                label={`Remove ${isOnlyOne ? name : url}`}
                onClick={() => onRemove(url)}
              />
            }
          />
        );
      })}
      {(max === undefined || urls.length < max) && (
        <>
          <form
            className="qn-links__add"
            noValidate
            onSubmit={(event) => {
              // Without this the browser would submit the form itself and load the page anew.
              event.preventDefault();
              void add(text);
            }}
          >
            <TextField
              label={texts[kind].label}
              inputMode="url"
              autoCapitalize="none"
              autoComplete="off"
              spellCheck={false}
              placeholder={placeholder}
              value={text}
              onChange={setText}
              error={error}
            />
            <Button
              type="submit"
              icon="plus"
              aria-label={texts[kind].add}
              loading={busy}
              disabled={!busy && !text.trim()}
            >
              Add
            </Button>
          </form>
          {offered.length > 0 && (
            <div className="qn-links__offers">
              {offered.map(({ name, url }) => (
                <Button
                  key={url}
                  size="sm"
                  variant="ghost"
                  icon="plus"
                  aria-label={`Add ${name}`}
                  onClick={() => add(url)}
                >
                  {name}
                </Button>
              ))}
            </div>
          )}
        </>
      )}
    </div>
  );
}
