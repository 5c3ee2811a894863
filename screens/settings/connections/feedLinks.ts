import { fetchFeedText } from '@/core/headsup';

export type FeedKind = 'ics' | 'rss';

/** The address as it is kept; fails for a text that is none. */
export function normaliseFeedUrl(text: string): string {
  const address = text.trim().replace(/^webcals?:\/\//i, 'https://');
  const url = new URL(/^https?:\/\//i.test(address) ? address : `https://${address}`);
  // Chromium takes any words for a host.
  if (url.hostname.includes('%')) throw new TypeError('Not a link');
  return url.href;
}

const expected: Record<FeedKind, { content: RegExp; refusal: string }> = {
  ics: { content: /BEGIN:VCALENDAR/i, refusal: 'That link is not an ICS calendar.' },
  rss: { content: /<(?:rss|feed|rdf:RDF)[\s>]/i, refusal: 'That link is not an RSS or Atom feed.' },
};

/** Fails with a sentence for the listener when something else lies behind the address. */
export async function checkFeedContent(kind: FeedKind, url: string): Promise<void> {
  const { content, refusal } = expected[kind];
  if (!content.test(await fetchFeedText(url))) throw new Error(refusal);
}
