import type { Station, Track } from '@/core/db';
import {
  acceptFocusOffer,
  allowsFocus,
  clearFocus,
  currentFocusOffer,
  declineFocusOffer,
  focusTest,
  getFocus,
  isRemoteTrack,
  libraryTracks,
  offerFocus,
  setFocus,
  withPicks,
} from '@/core/music';
import { deviceNameOfRef, isRemoteDeviceAvailable } from '@/core/player';
import { andList } from '@/core/text';
import type { FocusOutcome } from '../outcomes/types';
import { readYesNo } from '../outcomes/yesNo';
import { isOfGenre } from './findSong';
import { matchPick } from './matchPick';
import { type FocusAsk, parsePlayRequest } from './parseFocus';
import { isSong, withinReach } from './reach';
import { stationTracks } from './stationTracks';

interface FocusRequestOptions {
  from?: 'listener' | 'app';
  /** The words are known to ask for music. */
  intent?: boolean;
  /** Whether the station plays, and so what it plays can change at once. */
  onAir?: boolean;
}

/** Does what words like "only play the album Coastlines" ask; nothing when they ask nothing of the kind. */
export async function handleFocusRequest(
  words: string,
  station: Station | undefined,
  { from = 'listener', intent, onAir = true }: FocusRequestOptions = {},
): Promise<FocusOutcome | undefined> {
  if (!station || !allowsFocus(station)) return undefined;
  const answer = from === 'listener' ? await readOfferAnswer(words, station) : undefined;
  if (answer) return answer;
  const request = parsePlayRequest(words, intent);
  if (!request) return undefined;
  if (request.kind === 'ask') {
    // With the station off, whoever wants to hear Dusk gets a song of theirs.
    if (!onAir && !request.only && request.hint !== 'album') return undefined;
    const outcome = await narrow(request, station, from);
    return outcome?.did === 'set' && !onAir ? { ...outcome, later: true } : outcome;
  }

  const was = await getFocus(station.id);
  if (!was) return { from, did: 'everything' };
  await clearFocus(station.id);
  return { from, did: 'cleared', was };
}

/** The listener's answer to the hosts' offer; nothing when it is gone. */
export async function answerFocusOffer(
  offerId: string,
  yes: boolean,
): Promise<FocusOutcome | undefined> {
  const from = 'listener';
  if (!yes) {
    const offer = declineFocusOffer(offerId);
    return offer && { from, did: 'declined', picks: offer.picks };
  }
  const accepted = await acceptFocusOffer(offerId);
  return accepted && { from, did: 'accepted', picks: accepted.offer.picks, focus: accepted.focus };
}

/** Whatever else the listener says ends the offer: a later yes would mean something else. */
async function readOfferAnswer(words: string, station: Station): Promise<FocusOutcome | undefined> {
  const offer = currentFocusOffer();
  if (!offer) return undefined;
  const said = offer.stationId === station.id ? readYesNo(words) : 'other';
  if (said !== 'other') return answerFocusOffer(offer.id, said === 'yes');
  declineFocusOffer(offer.id, 'gone');
  return undefined;
}

async function narrow(
  request: FocusAsk,
  station: Station,
  from: 'listener' | 'app',
): Promise<FocusOutcome | undefined> {
  const inStation = await matchPick(request, await songsOf(station));
  if (inStation?.kind === 'song') return undefined;
  if (inStation) {
    const { picks, missing, count } = inStation;
    const before = request.add ? await getFocus(station.id) : undefined;
    const focus = withPicks(before, picks);
    await setFocus(station.id, focus);
    return {
      from,
      did: 'set',
      picks,
      focus,
      count,
      ...(before && { added: true }),
      ...(missing.length && { missing }),
    };
  }

  const library = (await libraryTracks()).filter(isSong);
  const inLibrary = await matchPick(request, withinReach(library, library).tracks);
  if (inLibrary?.kind === 'song') return undefined;
  if (inLibrary) {
    const { picks, missing, count } = inLibrary;
    const { id: offerId } = offerFocus(station.id, picks, request.add);
    return { from, did: 'offered', picks, count, offerId, ...(missing.length && { missing }) };
  }

  const away = library.filter(
    (track) => isRemoteTrack(track) && !isRemoteDeviceAvailable(track.ref),
  );
  const onDevice = await matchPick(request, away);
  if (onDevice?.kind === 'song') return undefined;
  if (onDevice) {
    const { picks } = onDevice;
    const song = away.find(focusTest({ picks, scope: 'library' }));
    const query = andList(picks.map(({ name }) => name));
    return { from, did: 'offline', query, device: deviceNameOfRef(song?.ref ?? '') };
  }
  const { query, hint, only, plainly } = request;
  if (!plainly) return undefined;
  // "Some jazz" is a song request like any other.
  if (hint !== 'album' && library.some((track) => isOfGenre(track, query))) return undefined;
  return hint || only ? { from, did: 'missing', query, ...(hint && { hint }) } : undefined;
}

/** Without any focus, and in any order. */
async function songsOf(station: Station): Promise<Track[]> {
  const built = await stationTracks({ ...station, shuffle: false }, { focus: null }).catch(
    () => undefined,
  );
  return built?.tracks ?? [];
}
