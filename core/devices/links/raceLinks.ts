import { type LinkError, unreachableError } from './linkError';

/** One way of connecting, as long as it is wanted. */
export interface LinkTry {
  /** Aborted with the `LinkError` that ends it. */
  stop: AbortController;
  /** The link works. False when another one was ready first. */
  claim(): boolean;
  /** The attempt that runs beside this one. */
  alongside?(): string | undefined;
}

interface Race<Link> {
  /** Tells the race the id of its attempt. */
  direct(attempt: LinkTry, began: (sid: string) => void): Promise<Link>;
  relay(attempt: LinkTry): Promise<Link>;
  /** The server passes messages on. */
  relays(): boolean;
  headStartMs: number;
  /** Ends the race with its reason. */
  signal: AbortSignal;
}

/**
 * Connects directly and, when that takes long or fails, through the server as well; the first link
 * that works is kept. Both fail with a `LinkError`.
 */
export function raceLinks<Link>(race: Race<Link>): Promise<Link> {
  return new Promise((resolve, reject) => {
    const stops = { direct: new AbortController(), relay: new AbortController() };
    let claimed = false;
    let settled = false;
    let relayStarted = false;
    let directSid: string | undefined;
    let directError: LinkError | undefined;
    let relayError: LinkError | undefined;

    const claimAgainst = (other: AbortController) => () => {
      if (claimed || settled) return false;
      claimed = true;
      other.abort(unreachableError('Another connection was ready first'));
      return true;
    };
    const settle = () => {
      settled = true;
      clearTimeout(headStart);
      race.signal.removeEventListener('abort', closed);
    };
    const win = (link: Link) => {
      settle();
      resolve(link);
    };
    const end = (error: LinkError) => {
      if (settled) return;
      settle();
      stops.direct.abort(error);
      stops.relay.abort(error);
      reject(error);
    };
    const closed = () => end(race.signal.reason);

    const startRelay = () => {
      clearTimeout(headStart);
      if (relayStarted || settled || claimed) return;
      if (!race.relays()) {
        if (directError) end(directError);
        return;
      }
      relayStarted = true;
      const alongside = () => (directError ? undefined : directSid);
      const attempt = { stop: stops.relay, claim: claimAgainst(stops.direct), alongside };
      race.relay(attempt).then(win, (error: LinkError) => {
        relayError = error;
        if (directError) end(directError.code === 'unreachable' ? error : directError);
      });
    };
    const headStart = setTimeout(startRelay, race.headStartMs);
    race.signal.addEventListener('abort', closed);

    const attempt = { stop: stops.direct, claim: claimAgainst(stops.relay) };
    const began = (sid: string) => {
      directSid = sid;
    };
    race.direct(attempt, began).then(win, (error: LinkError) => {
      if (settled || claimed) return;
      directError = error;
      if (error.code !== 'unreachable') end(error);
      else if (relayError) end(relayError);
      else startRelay();
    });
  });
}
