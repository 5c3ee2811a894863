/*
 * Shows the news switch, the region and the feeds, all kept in the news part of the connection
 * settings. What is drawn comes from useNewsSettings, and changes go back through withNews into
 * switchConnections or changeConnections. An empty feeds list stands for the region's top stories
 * and a filled one for the listener's own list, which is why picking a region and the reset button
 * both store feeds: [].
 */
import { AccountCard, AccountHint, Button, runAction, Select, Toggle } from '@/components';
import type { ConnectionSettings } from '@/core/db';
import {
  canFetchFeeds,
  localeInfo,
  maxFeeds,
  newsRegion,
  newsRegions,
  newsSettings,
} from '@/core/headsup';
import { countNoun } from '@/core/text';
import { profileStore, settingsStore, useServerReady } from '@/stores';
import { changeConnections, switchConnections } from '../changeConnections';
import { useNewsSettings } from '../newsSettings';
import { LinkListEditor } from './linkListEditor';

type News = NonNullable<ConnectionSettings['news']>;

const feedSuggestions = [
  { name: 'BBC World', url: 'https://feeds.bbci.co.uk/news/world/rss.xml' },
  { name: 'NPR News', url: 'https://feeds.npr.org/1001/rss.xml' },
  { name: 'The Verge', url: 'https://www.theverge.com/rss/index.xml' },
];

/**
 * Lays a change over the stored news settings and keeps their other fields. A missing enabled
 * counts as on: with nothing stored, a change of { feeds: [] } gives { enabled: true, feeds: [] },
 * while a stored false stays until the change itself sets enabled.
 */
const withNews =
  (change: News) =>
  ({ news }: ConnectionSettings): ConnectionSettings => ({
    news: { ...news, enabled: news?.enabled !== false, ...change },
  });

/** What is shown is what is changed: the first change turns the region's feeds into own ones. */
const changeFeeds = (change: (urls: readonly string[]) => string[]) =>
  changeConnections((stored) => {
    // Read when the change is applied, and straight from the store, since a hook can't be called
    // outside a component.
    const place = profileStore.getState().profile.location;
    // Starts from the resolved feeds, because the stored list may be empty while the region's
    // feeds are on screen. If those are A, B and C, removing B stores [A, C] as the listener's own
    // list.
    const { feeds } = newsSettings(stored.news, { ...localeInfo(), place });
    // Removing the last feed stores an empty list, which brings the region's top stories back.
    return withNews({ feeds: change(feeds) })(stored);
  });

/**
 * The result of useServerReady isn't used: the call is there to draw the card again, as
 * canFetchFeeds is asked afresh in each render.
 */
export function NewsCard() {
  const { enabled, region, custom, feeds } = useNewsSettings();
  // True as long as no region is stored. Switching the news on or off doesn't store one, so the
  // region goes on being a guess after that.
  const isGuessed = settingsStore(({ settings }) => !settings.connections.news?.region);
  // Falls back to World for a region id that newsRegion doesn't find.
  const label = newsRegion(region)?.label ?? 'World';
  // Signing in opens the feeds to a browser.
  useServerReady();
  return (
    <AccountCard
      id="news"
      icon="newspaper"
      title="News"
      status={
        enabled
          ? `${countNoun(feeds.length, 'feed')}, ${custom ? 'your own list' : `top stories for ${label}`}`
          : 'Off: the hosts leave the news out'
      }
      badge={enabled ? { label: 'On', tone: 'ok', dot: true } : { label: 'Off' }}
    >
      <Toggle
        label="News on air"
        description="A headline now and then, and one or two in the rundown at the top of the hour."
        checked={enabled}
        onChange={(enabled) => switchConnections(withNews({ enabled }))}
      />
      {enabled && (
        <>
          <Select
            label="Headlines from"
            value={region}
            options={newsRegions.map(({ id, label }) => ({ value: id, label }))}
            hint={regionHint(custom, isGuessed)}
            onChange={(region) => switchConnections(withNews({ region, feeds: [] }))}
          />
          <LinkListEditor
            kind="rss"
            urls={feeds}
            max={maxFeeds}
            onChange={changeFeeds}
            onRemove={(url) =>
              runAction(() => changeFeeds((stored) => stored.filter((other) => other !== url)))
            }
            placeholder="https://example.com/feed.xml"
            suggestions={feedSuggestions}
          />
          {custom && (
            <Button
              className="qn-connections__start"
              size="sm"
              variant="ghost"
              icon="undo"
              onClick={() => switchConnections(withNews({ feeds: [] }))}
            >
              Use the top stories for {label}
            </Button>
          )}
          {!custom && !canFetchFeeds() && (
            <AccountHint>
              A web browser cannot read news feeds by itself. Sign in and your Tembrel server
              fetches the headlines for you; the phone apps read them directly.
            </AccountHint>
          )}
        </>
      )}
      <AccountHint>
        Every station plays these unless you give it news feeds of its own. All of them are free,
        public feeds.
      </AccountHint>
    </AccountCard>
  );
}

/**
 * An own list is looked at first, so its owner reads that picking a region replaces it, even when
 * the region is only a guess. A region picked by hand, without an own list, gets no hint.
 */
function regionHint(custom: boolean, isGuessed: boolean): string | undefined {
  if (custom) return 'Picking a region swaps your list for its top stories.';
  return isGuessed ? 'Picked from your location and language.' : undefined;
}
