// A host and a station for the tests of every room above.
import { defaultSegments } from './seeds';
import type { Host, Station } from './types';

/**
 * Constant stamps keep fixtures equal from one run to the next.
 */
const stamps = { createdAt: 0, updatedAt: 0 };

/**
 * `over` comes last and replaces whole fields, so a `voice` in it has to be complete.
 * aHost('Maya') gets the id 'maya' and the monogram 'M'.
 */
export const aHost = (name: string, over: Partial<Host> = {}): Host => ({
  ...stamps,
  id: name.toLowerCase(),
  name,
  avatar: { kind: 'monogram', value: name.charAt(0) },
  tagline: '',
  personality: '',
  style: '',
  energy: 3,
  humor: 3,
  verbosity: 2,
  language: 'en-US',
  catchphrases: [],
  topics: [],
  avoid: [],
  voice: { voiceProviderId: 'device', voiceId: '', speed: 1, pitch: 1 },
  brainId: null,
  ...over,
});

/**
 * The default hostIds are the ids that aHost('Maya') and aHost('Leo') produce.
 */
export const aStation = (over: Partial<Station> = {}): Station => ({
  ...stamps,
  id: 'station',
  name: 'Harbor Light',
  frequency: '88.1',
  color: '#ff5a36',
  sources: [{ kind: 'library' }],
  hostIds: ['maya', 'leo'],
  talkEvery: 3,
  talkLength: 'normal',
  segments: defaultSegments(),
  talkOverIntro: false,
  duckLevel: 0.18,
  newsFeeds: [],
  shuffle: true,
  ...over,
});
