/*
 * Edits the news feeds of one station. A typed address and a preset take the same path: it is
 * fetched and parsed first, and joins the list only if a headline comes out. The list belongs to
 * the parent and changes through onChange, while the typed text, the busy state and the last
 * message live here. While the list is empty, a row about the news from Settings stands in its
 * place.
 */
import { useEffect, useRef, useState } from 'react';
import {
  Button,
  Chip,
  errorText,
  FormSection,
  Hint,
  IconButton,
  List,
  navigate,
  Row,
  StatusLine,
  type StatusLineProps,
  TextField,
} from '@/components';
import { feedName, fetchFeedText, maxFeeds, newsRegion, parseFeed } from '@/core/headsup';
import { andList } from '@/core/text';
import { useNewsSettings } from '../../settings/newsSettings';
import './newsFeedsEditor.css';

interface NewsFeedsEditorProps {
  /**
   * Full addresses. They are compared as exact text and serve as keys, so none may be in the list
   * twice.
   */
  feeds: readonly string[];
  /** Whether the hosts of this station talk about the news. */
  newsOn: boolean;
  onChange(feeds: string[]): void;
}

const presetFeeds = [
  { name: 'BBC News', url: 'https://feeds.bbci.co.uk/news/rss.xml' },
  { name: 'NPR News', url: 'https://feeds.npr.org/1001/rss.xml' },
  { name: 'The Verge', url: 'https://www.theverge.com/rss/index.xml' },
  { name: 'Pitchfork', url: 'https://pitchfork.com/feed/feed-news/rss' },
  { name: 'ESPN', url: 'https://www.espn.com/espn/rss/news' },
];

const feedHost = (url: string): string =>
  URL.canParse(url) ? new URL(url).hostname.replace(/^www\./, '') : url;

/**
 * Lets people leave out the scheme: example.com/feed gets https, while an address with http or
 * https in any case of letters is kept.
 */
const withScheme = (text: string) => (/^https?:\/\//i.test(text) ? text : `https://${text}`);

/** The newest headline at an address; fails with a sentence where there is none. */
async function latestHeadline(url: string): Promise<string> {
  // Takes the first entry, so it relies on parseFeed putting the newest one there.
  const [latest] = parseFeed(await fetchFeedText(url), feedHost(url));
  if (!latest) throw new Error('No headlines found at that address. Is it an RSS or Atom feed?');
  return latest.title;
}

export function NewsFeedsEditor({ feeds, newsOn, onChange }: NewsFeedsEditorProps) {
  const [text, setText] = useState('');
  const [busy, setBusy] = useState(false);
  const [status, setStatus] = useState<{ tone: StatusLineProps['tone']; text: string }>();
  // The list may change while a feed is tried.
  const latest = useRef(feeds);
  // A running add still sees the feeds of the render it started in. The ref gives it the current
  // ones after its wait.
  useEffect(() => {
    latest.current = feeds;
  }, [feeds]);

  const add = async (typed: string) => {
    // The Enter key and the presets get here without the button, so its disabled and loading
    // states don't cover them. Checking busy keeps a second try from starting during the first.
    if (!typed.trim() || busy) return;
    const url = withScheme(typed.trim());
    // Compares after the scheme is added, so example.com/feed is found if its https address is on
    // the list.
    if (feeds.includes(url)) {
      setStatus({ tone: 'error', text: 'That feed is already on the station.' });
      return;
    }
    setBusy(true);
    setStatus(undefined);
    try {
      const title = await latestHeadline(url);
      // Starts from the ref and not from feeds, or a feed removed during the fetch would come
      // back. The Set covers the same address having been added in the meantime.
      onChange([...new Set([...latest.current, url])].slice(0, maxFeeds));
      setText('');
      setStatus({ tone: 'ok', text: `Added. Latest: “${title}”` });
    } catch (error) {
      // The typed text is left alone on failure, so that it can be corrected and tried again.
      setStatus({ tone: 'error', text: errorText(error) });
    } finally {
      setBusy(false);
    }
  };

  // A preset leaves the chips once its address is on the list and returns when it is removed.
  const presets = presetFeeds.filter(({ url }) => !feeds.includes(url));
  return (
    <FormSection
      title="News feeds"
      description="Headlines the hosts bring up. Empty = your news from Settings."
    >
      <List>
        {feeds.length === 0 && <SharedNews />}
        {feeds.map((url) => (
          <Row
            key={url}
            className="qn-feed qn-feed--own"
            leading="newspaper"
            title={feedHost(url)}
            subtitle={url}
            trailing={
              <IconButton
                icon="close"
                label={`Remove ${feedHost(url)}`}
                onClick={() => onChange(feeds.filter((other) => other !== url))}
              />
            }
          />
        ))}
      </List>
      {feeds.length < maxFeeds && (
        <div className="qn-feeds__add">
          <TextField
            label="Add a feed"
            type="url"
            inputMode="url"
            placeholder="https://example.com/feed"
            value={text}
            onChange={setText}
            onKeyDown={(event) => {
              if (event.key !== 'Enter') return;
              // Enter would otherwise also submit a form around this field.
              event.preventDefault();
              void add(text);
            }}
          />
          <Button icon="plus" loading={busy} disabled={!text.trim()} onClick={() => add(text)}>
            Add
          </Button>
          {presets.length > 0 && (
            <div className="qn-feeds__presets">
              {presets.map(({ name, url }) => (
                <Chip key={url} size="sm" icon="plus" onClick={() => add(url)}>
                  {name}
                </Chip>
              ))}
            </div>
          )}
        </div>
      )}
      {status && <StatusLine tone={status.tone}>{status.text}</StatusLine>}
      {!newsOn && (
        <Hint>Turn on News under “What they talk about” to hear headlines on this station.</Hint>
      )}
      {newsOn && feeds.length === 0 && (
        <Hint>Add a feed here only if this station should have its own news.</Hint>
      )}
    </FormSection>
  );
}

/** What the station's hosts read while it has no feeds of its own. */
function SharedNews() {
  const news = useNewsSettings();
  // Empty text from andList counts as no feeds.
  const names = andList(news.feeds.map(feedName)) || 'No feeds yet';
  // The region is named only for news that isn't custom. One that newsRegion doesn't find reads as
  // " (World)".
  const region = news.custom ? '' : ` (${newsRegion(news.region)?.label ?? 'World'})`;
  return (
    <Row
      className="qn-feed"
      leading="newspaper"
      title={news.enabled ? 'Your news from Settings' : 'News is off in Settings'}
      subtitle={news.enabled ? names + region : 'Turn it on in Connections to hear headlines.'}
      trailing={
        <Button
          variant="ghost"
          size="sm"
          iconRight="arrow-right"
          onClick={() => navigate('/settings/connections?show=news')}
        >
          Change
        </Button>
      }
    />
  );
}
