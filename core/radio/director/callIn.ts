/*
 * Turns a listener's words into an outcome, orders a callin break that carries it, and airs that
 * break over the music. The words go to the focus request first, then to a host with tools, and
 * last to the plain rules; the first result ends the search. One abort signal, tied to the end of
 * the show, and one hold line serve both the lookup and the order.
 */
import { getSettings } from '@/core/db';
import { addListItem, learnFromWords, noteListenerWords } from '@/core/memory';
import { handleFocusRequest, musicHooks, type RequestContext, takeRequest } from '../music';
import { followWords } from '../outcomes/followWords';
import { agentPorts } from '../ports';
import type { BreakRequest } from '../types';
import { air } from './air';
import { HoldLine } from './holdLine';
import { orderBreak } from './order';
import type { Show } from './show';
import { startShow } from './startStop';
import { noNotice, type Studio, silent } from './studio';

const justCheckingIn = 'Just checking in. What is going on?';

/** The hosts answer the listener over the music, which goes on. Fails with a sentence for them. */
export async function talkNow(studio: Studio, requests: RequestContext, words = ''): Promise<void> {
  const show = studio.show ?? (await showOnAir(studio));
  if (!show) return;
  const said = words.trim();
  if (said) await noteListenerWords(said);
  // During a call with the hosts the radio's own state is the call's.
  if (!studio.inCall) show.set({ ...silent, ...noNotice, phase: 'preparing' });

  // Taken before the lookup, so the break keeps this song even if the next one begins meanwhile.
  const { songBefore } = show;
  const controller = new AbortController();
  show.atEnd(() => controller.abort());
  const hold = new HoldLine(show);
  const outcome = said
    ? await act(show, said, { requests, signal: controller.signal, onLookup: hold.onLookup })
    : {};
  const ready = await orderBreak(show, controller, {
    ...outcome,
    kind: 'callin',
    callIn: said || justCheckingIn,
    songBefore,
    onLookup: hold.onLookup,
  });
  // Ended before the exits below, so they leave no hold line running. When it has covered the
  // wait, its own chime was heard and the answer comes without a second one.
  const isCovered = await hold.end();
  if (said && !outcome.memory) {
    // Not awaited, and a failure is dropped, so learning can't delay or spoil the answer.
    learnFromWords(said, 'call', { stationId: show.station.id }).catch(() => {});
  }
  // Comes before the check of the break: a show that ended meanwhile is no error for the listener.
  if (show.over) return;
  if (!ready) {
    // Another phase, such as that of a call begun meanwhile, is left as it is.
    if (studio.state.phase === 'preparing') show.set({ phase: 'music' });
    throw new Error('Your hosts could not pick up right now. Check the Brains page.');
  }
  await air(show, ready, show.source === 'anyapp' ? 'anyapp' : 'over', { chime: !isCovered });
}

/** A listener who calls in while the radio is off switches it on. */
async function showOnAir(studio: Studio): Promise<Show | undefined> {
  const stationId = studio.state.stationId || (await getSettings()).activeStationId;
  if (!stationId) throw new Error('Pick a station first');
  await startShow(studio, stationId, {});
  return studio.show;
}

interface Means extends Pick<BreakRequest, 'onLookup' | 'signal'> {
  requests: RequestContext;
}

type Outcome = Pick<BreakRequest, 'answer' | 'action' | 'request' | 'memory' | 'notion' | 'focus'>;

/** Does what the listener asks: a host with its tools, or the plain rules. */
async function act(
  { station }: Show,
  said: string,
  { requests, signal, onLookup }: Means,
): Promise<Outcome> {
  const focus = await handleFocusRequest(said, station).catch(() => undefined);
  if (focus) return { focus };
  const music = musicHooks(requests);
  const done = await agentPorts
    .answerCallIn(station, said, { music, signal, onLookup })
    .catch(() => undefined);
  // Even an empty outcome counts as handled; only a failure or undefined falls through to the
  // plain rules.
  if (done) return done;

  const requestSong = (words: string) => takeRequest(words, requests);
  const outcome = await followWords(said, { station, requestSong, signal });
  const { notion } = outcome;
  if (notion?.ok && notion.kind === 'todo') {
    const label = 'You said it on a call-in (also in Notion)';
    const item = { what: notion.text, kind: 'todo', source: { type: 'you', label } } as const;
    // The outcome stands even if the list can't take the item.
    await addListItem(item).catch(() => {});
  }
  return outcome;
}
