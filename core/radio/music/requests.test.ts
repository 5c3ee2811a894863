/*
 * Sends listeners' sentences through the song and focus requests and compares the answer with what
 * reached the player. Sentences go into takeRequest or handleFocusRequest, which search a small
 * library filled again before each test. For songs, the tests look at the result and at the tracks
 * handed to the stubbed playNext, so a song that is reported but not queued, or the other way
 * round, fails. For a focus, a helper boils the outcome down to one short string that the tables
 * can list. The last tests cover state that outlives one sentence: the stored focus, an open offer
 * and the inbox of the AI app.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { aDevice, linkDevices } from '@/bench/devices';
import { addTracks, db, putKv, type Track } from '@/core/db';
import { getFocus, type StationFocus, setFocus } from '@/core/music';
import { player } from '@/core/player';
import type { InboxItem } from '@/core/server';
import { aStation } from '../fixture';
import { appSongRequest, handleFocusRequest, musicHooks, takeRequest } from '.';
import { aTrack } from './fixture';
import type { RequestContext } from './types';

/**
 * The station plays liked songs, so those below with `liked: undefined` are in the library but
 * outside the station. That difference decides between "set" and "offered" further down.
 */
const station = aStation({ sources: [{ kind: 'liked' }] });
/**
 * The stub settles without queuing anything, so the tests read the arguments of its calls and not
 * the player's queue.
 */
const playNext = vi.spyOn(player, 'playNext').mockResolvedValue();
/**
 * It hands the result straight back, so what takeRequest returns here is the result as it was
 * built.
 */
const queued = vi.fn(async (result) => result);
const radio: RequestContext = { music: 'own', queued };

const song = (title: string, artist: string, more: Partial<Track> = {}): Track =>
  aTrack(title, { artist, album: '', liked: true, ...more });

beforeEach(async () => {
  // A copy left over from an earlier test could be the one that a search finds, so the tables are
  // emptied before the songs go in.
  await Promise.all(db.tables.map((table) => table.clear()));
  // The laptop is known but offline, which makes its song one that can be named but not played.
  linkDevices(undefined, aDevice('laptop', { name: 'Laptop', online: false }));
  // Several titles are traps: "Me" and "Please" are also filler words, and "The Rain" must not
  // answer "that Lanterns song about the rain". "Let's Dance" must not answer "some dance music"
  // either.
  await addTracks([
    song('Harbour Lights', 'The Lanterns', { album: 'Dark Side of the Bay' }),
    song('Take On Me', 'Vale & Rook', { album: 'Hill (Deluxe)' }),
    song('Me', 'Nobody'),
    song('Please', 'Nobody'),
    song('The Rain', 'Nobody'),
    song("Let's Dance", 'Nobody'),
    song('Once More', 'Dusk', { album: 'Coastlines', liked: undefined }),
    song('Déjà Vu', 'Mara', { source: 'remote', ref: 'laptop/1', album: 'Far', liked: undefined }),
    song('Полёт', 'Мара'),
    song('Here Comes the Sun - Remastered 2009', 'Dusk'),
    song('S.O.S.', 'R.E.M.', { genre: 'Cool Jazz' }),
  ]);
});
afterEach(() => {
  linkDevices();
  // This forgets the recorded calls but keeps the stubs' behaviour, so playNext stays harmless in
  // the next test and its calls count from zero.
  vi.clearAllMocks();
});

// The second value is the title that is queued, "on Laptop" for a song on the offline device,
// "missing" for a named song that is not there, or undefined when the words are no song request at
// all. The last two differ on purpose: "play Bohemian Nights" deserves an answer, "put the kettle
// on" does not.
it.each([
  ['Can you play the song Harbour Lights please?', 'Harbour Lights'],
  ['play harbor light by the lanterns', 'Harbour Lights'],
  ['hey, play take on me now', 'Take On Me'],
  ['play something by Vale and Rook', 'Take On Me'],
  ["put on let's dance", "Let's Dance"],
  ['Включи, пожалуйста, Полет', 'Полёт'],
  ['play Deja Vu', 'on Laptop'],
  ['play Bohemian Nights', 'missing'],
  ['play here comes the sun', 'Here Comes the Sun - Remastered 2009'],
  ['play SOS', 'S.O.S.'],
  ['play a song by REM', 'S.O.S.'],
  ['play some jazz', 'S.O.S.'],
  ['play a Lanterns song', 'Harbour Lights'],
  ['put SOS on please', 'S.O.S.'],
  ['put the kettle on', undefined],
  ['remind me to play tennis', undefined],
  ["don't forget to play SOS", 'S.O.S.'],
  ['add milk to my list and play SOS', 'S.O.S.'],
  ['the play starts at eight', undefined],
  ["I'd like to hear the news and the weather", undefined],
  ["play something for my daughter Emma, it's her birthday", undefined],
  ['play Cool Jazz Hands', 'missing'],
  ["please don't play Harbour Lights", undefined],
  ['I never want to hear Harbour Lights again', undefined],
  ["don't play Harbour Lights, play SOS", 'S.O.S.'],
  ['play Halo by the Lanterns', 'missing'],
  ['play Harbour Lights by Dusk', 'missing'],
  ['play Harbour Lights by the Lantens', 'Harbour Lights'],
  ['play anything but Dusk', undefined],
  ['play that song again', 'Once More'],
  ['play something nice and tell me the weather', undefined],
  ['play the next song', undefined],
  ['play that Lanterns song about the rain', 'missing'],
  ['play something upbeat please', undefined],
  ['play me some dance music', undefined],
  ['can you play something?', undefined],
  ['play a song for me', undefined],
  ['play the news', undefined],
  ['play less Dusk', undefined],
  ['I have to play the guitar later', undefined],
  ['can I play SOS?', 'S.O.S.'],
  ['what do you think of Harbour Lights?', undefined],
  ['put on the kettle', undefined],
  ['put on the kettle and play SOS', 'S.O.S.'],
  ['play that Vale song about the rain', 'missing'],
])('"%s" queues %s', async (words, expected) => {
  // The current song is what "play that song again" refers to. In the other rows it is merely the
  // one to avoid when there is a choice.
  const result = await takeRequest(words, { ...radio, currentId: 'Once More' });
  const title = result?.found?.title;
  // The order matters: a found title wins, then the device that is away. `result && 'missing'`
  // stays undefined when there was no result.
  expect(title ?? (result?.offline ? `on ${result.offline}` : result && 'missing')).toBe(expected);
  // Rows without a title expect an empty list, so an offline or missing song must never reach the
  // player.
  expect(playNext.mock.calls.flatMap(([tracks]) => tracks.map((track) => track.title))).toEqual(
    title ? [title] : [],
  );
});

// Songs that can play come first, then those that are away, then the unknown ones. That is why
// "play deja vu, then SOS" reports S.O.S. before Déjà Vu, against the order of the words.
it.each([
  ['play SOS and then Harbour Lights', 'S.O.S., Harbour Lights'],
  ['play SOS and Harbour Lights', 'S.O.S., Harbour Lights'],
  [
    'Play Take On Me, harbor light by the Lanterns and SOS, Maya',
    'Take On Me, Harbour Lights, S.O.S.',
  ],
  ['play SOS first and after that Harbour Lights', 'S.O.S., Harbour Lights'],
  ['play SOS and then play the Lanterns please', 'S.O.S., Harbour Lights'],
  ['play Now and Then Again', 'Now and Then Again'],
  ['play Harbour Lights and turn it up', 'Harbour Lights'],
  ['play Harbour Lights and the Lanterns', 'Harbour Lights'],
  ['play something by Vale and Rook and SOS', 'Take On Me, S.O.S.'],
  ['play Bohemian Nights and SOS', 'S.O.S., no Bohemian Nights'],
  ['play deja vu, then SOS', 'S.O.S., Déjà Vu on Laptop'],
  ['play Rain and Storm', 'no rain and storm'],
  ['play Bohemian Nights and tell me the weather', 'no bohemian nights'],
  ['play You and I', 'no you and i'],
])('"%s" queues, in this order, %s', async (words, expected) => {
  // A title that contains "and then", next to a song named like its last word: cutting "Now and
  // Then Again" at the joining words would wrongly queue "Again".
  await addTracks([song('Now and Then Again', 'Dusk'), song('Again', 'Dusk')]);
  const result = await takeRequest(words, radio);
  // The first song is the result itself and the others hang on its `also`, so both are joined
  // before they are compared.
  const told = [result, ...(result?.also ?? [])].map((one) =>
    one?.found
      ? one.found.title
      : one?.offline
        ? `${one.query} on ${one.offline}`
        : `no ${one?.query}`,
  );
  expect(told.join(', ')).toBe(expected);
  const queued = playNext.mock.calls.flatMap(([tracks]) => tracks.map(({ title }) => title));
  // The empty array vanishes in flatMap, which leaves just the found songs. Their reported order
  // must be the order in which the player got them.
  expect(queued).toEqual(
    [result, ...(result?.also ?? [])].flatMap((one) => one?.found?.title ?? []),
  );
});

it('prefers another song to the one that plays, and the own copy to one that is away', async () => {
  // With the songs from the setup, there are now two recordings of Harbour Lights, and two of Déjà
  // Vu of which one is on the laptop.
  await addTracks([
    song('Harbour Lights', 'The Lanterns', { id: 'live', album: 'Live' }),
    song('Déjà Vu', 'Mara', { id: 'mine', album: 'Far' }),
  ]);
  // Each recording takes its turn as the current one, so a fixed preference for either would fail
  // in one of the rounds.
  for (const currentId of ['live', 'Harbour Lights'])
    expect((await takeRequest('play harbour lights', { ...radio, currentId }))?.found?.id).not.toBe(
      currentId,
    );
  expect((await takeRequest('play deja vu', radio))?.found?.id).toBe('mine');
  // The id belongs to the laptop's copy, yet the own one is queued: an id names the song, not the
  // copy that has to play.
  expect((await musicHooks(radio).queue('', 'Déjà Vu'))?.found?.id).toBe('mine');
});

it('queues nothing while a stream or another app plays', async () => {
  // Both ways in must refuse by themselves, since a host may call queue without asking canQueue
  // first.
  for (const music of ['live', 'anyapp'] as const) {
    const hooks = musicHooks({ ...radio, music });
    expect(hooks.canQueue()).toMatch(/cannot be queued/);
    expect(await hooks.queue('harbour lights')).toBeUndefined();
    expect(await takeRequest('play harbour lights', { ...radio, music })).toBeUndefined();
  }
  expect(playNext).not.toHaveBeenCalled();
});

/**
 * Sums up an outcome as text, such as "set The Lanterns, no Nightjar", or undefined when the words
 * are no focus request.
 */
const ask = async (words: string, intent?: boolean) => {
  const outcome = await handleFocusRequest(words, station, { intent });
  if (!outcome) return undefined;
  const { did } = outcome;
  // When picks were added to a focus, just the new ones are shown; otherwise it is the whole focus
  // that was set. Outcomes such as "offered" carry their picks themselves.
  const picks =
    did === 'set' && !outcome.added ? outcome.focus.picks : 'picks' in outcome && outcome.picks;
  // An outcome without picks, such as "missing" or "offline", is named by the words that were
  // looked for.
  const named = picks
    ? picks.map(({ name }) => name).join(', ')
    : 'query' in outcome && outcome.query;
  const missing = 'missing' in outcome ? `, no ${outcome.missing}` : '';
  // The trim is for outcomes without a name, so that "everything" has no space behind it.
  return `${did} ${named || ''}`.trim() + missing;
};

// An undefined row is left for others to handle, for example "play Harbour Lights", which is a
// song request. Coastlines is "offered" because its song is not liked and so not in the station,
// while Far is "offline" because its song is on the laptop. "everything" is the answer when no
// focus was set; with one it is "cleared", as a later test shows.
it.each([
  ['only play the album Dark Side of the Bay for a while', 'set Dark Side of the Bay'],
  ['play only songs by the Lanterns', 'set The Lanterns'],
  ['just play Vale and Rook', 'set Vale & Rook'],
  ['play the album Hill', 'set Hill (Deluxe)'],
  ['only the Lanterns please', 'set The Lanterns'],
  ['play the album Coastlines', 'offered Coastlines'],
  ['only play the album Far', 'offline Far'],
  ['play only Nightjar', 'missing nightjar'],
  ['play Harbour Lights', undefined],
  ["don't play the Lanterns", undefined],
  ['play Halo by the Lanterns', undefined],
  ['play Harbour Lights from Dark Side of the Bay', undefined],
  ['play everything from Dark Side of the Bay', 'set Dark Side of the Bay'],
  ['play that Lanterns song about the rain', undefined],
  ['only play Halo by the Lanterns', 'missing halo by the lanterns'],
  ['play the Lanterns while I cook', 'set The Lanterns'],
  ['play the best of REM', 'set R.E.M.'],
  ['play the Lanterns and Vale and Rook', 'set The Lanterns, Vale & Rook'],
  ['play Vale and Rook and the Lanterns', 'set Vale & Rook, The Lanterns'],
  ['play Vale and Rook and then the Lanterns', 'set Vale & Rook, The Lanterns'],
  ['play REM, the album Hill and the Lanterns', 'set R.E.M., Hill (Deluxe), The Lanterns'],
  ['play the Lanterns and Nightjar', 'set The Lanterns, no Nightjar'],
  ['play the Lanterns and turn it up', 'set The Lanterns'],
  ['play the Lanterns, Maya', 'set The Lanterns'],
  ['play the Lanterns and some Dusk', 'set The Lanterns, Dusk'],
  ['play the Lanterns and Take On Me', undefined],
  ['play Coastlines and Nightjar', 'offered Coastlines, no Nightjar'],
  ['play some jazz', undefined],
  ['play some Rook', 'set Vale & Rook'],
  ['play everything but the Lanterns', undefined],
  ['play something upbeat', undefined],
  ['only if you like the Lanterns', undefined],
  ['only me and my dog here', undefined],
  ['I want to hear about the Lanterns', undefined],
  ['play everything by the Lanterns', 'set The Lanterns'],
  ['can we go back to playing everything again?', 'everything'],
  ['take us back to the whole station please', 'everything'],
  ['stop playing only that', 'everything'],
  ['remind me to get everything ready for Monday', undefined],
  ['get the kids ready and take everything to school', undefined],
  ['is the whole station playing now?', undefined],
])('"%s" is %s', async (words, expected) => {
  expect(await ask(words)).toBe(expected);
});

it('narrows a station that is off only for who wants nothing else', async () => {
  // It hides the outer helper because the raw outcome is needed here, with its `later` flag.
  const ask = (words: string) => handleFocusRequest(words, station, { onAir: false });
  // On air the same words set a focus, as the table above shows. With the station off they are too
  // weak; it takes an "only" to narrow what will play later.
  expect(await ask('play some Rook')).toBeUndefined();
  expect(await ask('only play the Lanterns')).toMatchObject({ did: 'set', later: true });
});

it('adds to the focus, clears it, and takes yes for an offer only as the answer to it', async () => {
  const focus = () => getFocus(station.id);
  const lanterns = { kind: 'artist', name: 'The Lanterns' } as const;
  await setFocus(station.id, { picks: [lanterns], scope: 'station' });
  // The text names the new pick alone, so the next line checks that the first one is still there.
  expect(await ask('play Vale & Rook too')).toBe('set Vale & Rook');
  expect((await focus())?.picks).toHaveLength(2);

  await ask('play the album Coastlines');
  // Accepting the offer widens the scope to the library, since the station's liked songs hold
  // nothing from Coastlines.
  expect(await ask('yes please')).toBe('accepted Coastlines');
  expect(await focus()).toMatchObject<Partial<StationFocus>>({ scope: 'library' });
  // The second offer is followed by another request, which ends it. The later "yes please"
  // therefore finds nothing to accept and must not bring the focus back.
  await ask('play the album Coastlines');
  expect(await ask('play everything again')).toBe('cleared');
  expect(await focus()).toBeUndefined();
  expect(await ask('yes please')).toBeUndefined();
  expect(await focus()).toBeUndefined();
});

it('takes a request of the AI app once, also when it fails', async () => {
  const item: InboxItem = {
    id: 'one',
    kind: 'song_request',
    text: 'Harbour Lights',
    createdAt: Date.now(),
  };
  // Two requests wait, so the second call shows whether the failed one was really taken out or is
  // tried again.
  await putKv('inbox:items', [item, { ...item, id: 'two', text: 'only The Lanterns' }]);
  playNext.mockRejectedValueOnce(new Error('no sound'));
  await expect(appSongRequest()).rejects.toThrow('no sound');
  // The failed "one" is gone and this call gets "two". Its words ask for a focus, so the handler
  // passed in answers and the outcome comes back as `focus`.
  const request = await appSongRequest(undefined, (words) =>
    handleFocusRequest(words, station, { from: 'app', intent: true }),
  );
  expect(request?.focus).toMatchObject({ did: 'set', from: 'app' });
  expect(await appSongRequest()).toBeUndefined();
});
