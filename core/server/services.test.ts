/*
 * Runs the now-playing, library and report functions, the first two against a test server whose
 * connector list starts empty. The tests share that server and the client's state, so their order
 * matters.
 */
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { type AccountServer, startAccountServer } from '@/bench/account';
import { buildBreakReport, postNowPlaying, serverClient, serverConnectors, serverLibrary } from '.';

let server: AccountServer;
let connectors: { id: string; name: string }[] = [];
beforeAll(async () => {
  server = await startAccountServer({
    routes: {
      'GET /api/connectors': () => ({ json: { connectors } }),
      'POST /api/connectors': () => {
        connectors = [{ id: 'a', name: 'Notes' }];
        return { json: connectors[0] };
      },
      'POST /api/now-playing': () => ({ status: 204 }),
      'GET /api/library/tracks': () => ({ json: { tracks: [], streamKey: 'a&b' } }),
    },
  });
  serverClient.configure({ baseUrl: server.url, session: { user: { id: 'u' } } });
  await serverClient.probe();
});
afterAll(() => server.stop());

it('tells the AI apps what plays, where there are any, and asks for them every ten minutes', async () => {
  const asked = () => server.callsTo('GET /api/connectors').length;
  const told = () => server.callsTo('POST /api/now-playing').length;
  await postNowPlaying({ playing: true });
  await postNowPlaying({ playing: true });
  // The empty list is remembered: two posts ask once and tell nobody.
  expect([asked(), told()]).toEqual([1, 0]);
  await serverConnectors.create('Notes');
  await postNowPlaying({ playing: true });
  await postNowPlaying({ playing: false });
  // Creating a connector makes the next post ask again, and the one after it relies on that
  // answer.
  expect([asked(), told()]).toEqual([2, 2]);

  // Just over ten minutes later the list is due again. The request for it fails, yet the post is
  // still sent, so the earlier list stays in use.
  vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 600_001);
  server.order('GET /api/connectors', { reply: { status: 500 } });
  await postNowPlaying({ playing: true });
  vi.restoreAllMocks();
  expect([asked(), told()]).toEqual([3, 3]);
});

it('opens the server’s songs with its key, once that is known', async () => {
  // The address has no key yet, which holds only while no earlier test has loaded the tracks.
  expect(serverLibrary.streamUrl('a/b')).toBe(`${server.url}/api/library/stream/a%2Fb`);
  await serverLibrary.tracks();
  expect(serverLibrary.artUrl('a')).toBe(`${server.url}/api/library/art/a?k=a%26b`);
});

it('a report holds what was said, at a length the server takes', () => {
  const hosts = [{ id: 'maya', name: 'Maya' }];
  // Of 25 lines the second is blank, which leaves 24, and 20 of them are kept at 6,000 / 20 = 300
  // characters.
  const said = Array.from({ length: 25 }, (_, i) => ({
    hostId: i ? 'gone' : 'maya',
    text: i === 1 ? ' ' : 'x'.repeat(7000),
  }));
  const report = buildBreakReport(said, hosts, { at: 1, reply: 'call', note: ' ' });
  expect(report).toMatchObject({ kind: 'reply', where: 'call', at: 1 });
  expect(report).not.toHaveProperty('note');
  expect(report.lines.map(({ hostName }) => hostName).slice(0, 2)).toEqual([
    'Maya',
    'A former host',
  ]);
  expect([report.lines.length, report.lines[0]?.text.length]).toEqual([20, 300]);
  // A line on its own may use the whole 6,000, so 1,000 of its 7,000 are cut.
  const [line] = buildBreakReport(said.slice(0, 1), hosts, { at: 1 }).lines;
  expect(line?.text).toHaveLength(6000);
});
