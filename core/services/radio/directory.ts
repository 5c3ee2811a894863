/*
 * Finds a working server of the radio directory and turns its JSON answers into stations, tags and
 * countries. The public queries go through `get`, which waits for `discover` and then tries one
 * server after another until one gives usable JSON. The list of servers is found once per client,
 * from the store, the network or the fixed mirrors, and `servers` keeps their order between calls.
 * Raw rows pass through the helpers of `stations`, so malformed ones drop out before a caller sees
 * them.
 */
import { getKv, putKv } from '@/core/db';
import { shuffled } from '@/core/player';
import { platformFetch } from '@/core/server';
import { dayMs, errorMessage } from '@/core/text';
import { cleanedText, countOf, parseRadioStations, type RadioStation, rowsOf } from './stations';

const cacheKey = 'radiobrowser:servers';
const discoveryTimeoutMs = 6000;
const mostUuids = 100;
const longestTagName = 24;

export interface RadioDirectoryOptions {
  cache?: boolean;
  timeoutMs?: number;
  /** What the screens call the directory. */
  siteName?: string;
  /** Gives the list of its servers, whose names end in `domain`. */
  listUrl?: string;
  domain?: string;
  /** Asked when the list can't be had. */
  mirrors?: readonly string[];
}

const defaults = {
  cache: true,
  timeoutMs: 10_000,
  siteName: 'radio-browser.info',
  listUrl: 'https://all.api.radio-browser.info/json/servers',
  domain: '.api.radio-browser.info',
  mirrors: [
    'de1.api.radio-browser.info',
    'de2.api.radio-browser.info',
    'fi1.api.radio-browser.info',
  ],
} satisfies Required<RadioDirectoryOptions>;

export interface RadioCriteria {
  name?: string;
  tag?: string;
  countryCode?: string;
  language?: string;
  limit?: number;
  offset?: number;
  order?: string;
}

type Params = Record<string, string | number | boolean | undefined>;

/** The community's directory of internet radio: many servers with the same content. */
export class RadioDirectoryClient {
  private servers: string[] | undefined;
  /**
   * The promise itself is kept, so calls that start together share one lookup, and mirrors taken
   * after a failure stay for the life of the client.
   */
  private finding: Promise<readonly string[]> | undefined;
  private readonly options: Required<RadioDirectoryOptions>;

  constructor(
    private readonly fetch: typeof platformFetch = platformFetch,
    options: RadioDirectoryOptions = {},
  ) {
    this.options = { ...defaults, ...options };
  }

  get siteName(): string {
    return this.options.siteName;
  }

  async discover(): Promise<string[]> {
    this.finding ??= this.findServers();
    const found = await this.finding;
    // Shuffled once, to spread clients over the servers. `??=` keeps the order that `get` may have
    // changed since.
    this.servers ??= shuffled(found);
    return this.servers;
  }

  private async findServers(): Promise<readonly string[]> {
    const { cache, listUrl, domain, mirrors } = this.options;
    // Drops repeated names and those outside `domain`, from the store as well as from the network.
    // Anything but an array gives an empty list.
    const serversIn = (names: unknown): string[] =>
      Array.isArray(names) ? [...new Set(names)].filter((name) => `${name}`.endsWith(domain)) : [];
    const stored = cache ? await getKv(cacheKey).catch(() => undefined) : undefined;
    const known = serversIn(stored?.value);
    // An empty list never counts as known, and a missing `fetchedAt` counts as 0, which is older
    // than a day and leads to a new request.
    if (known.length && Date.now() - (stored?.fetchedAt ?? 0) < dayMs) return known;
    try {
      const answer = await this.fetch(listUrl, { signal: AbortSignal.timeout(discoveryTimeoutMs) });
      if (!answer.ok) return mirrors;
      const found = serversIn(rowsOf(await answer.json()).map(({ name }) => cleanedText(name)));
      if (!found.length) return mirrors;
      // Only a list that was really fetched is stored, never the mirrors, so a later start asks
      // again. A failed write doesn't lose the list.
      if (cache) await putKv(cacheKey, found).catch(() => {});
      return found;
    } catch {
      return mirrors;
    }
  }

  async get(path: string, params: Params = {}): Promise<unknown> {
    const query = new URLSearchParams();
    for (const [name, value] of Object.entries(params))
      if (value !== undefined && value !== '') query.set(name, String(value));
    const end = query.size ? `?${query}` : '';
    // The loop walks its own copy, because a failure replaces `this.servers` on the way. Each
    // server gets its own time limit, so three silent mirrors take up to 30 seconds by default.
    const servers = [...(await this.discover())];
    let last = '';
    for (const server of servers) {
      try {
        const answer = await this.fetch(`https://${server}/json/${path}${end}`, {
          headers: { Accept: 'application/json' },
          signal: AbortSignal.timeout(this.options.timeoutMs),
        });
        if (!answer.ok) throw new Error(`radio-browser ${answer.status}`);
        // The `await` keeps a broken JSON body inside the `try`, so that it too leads to the next
        // server.
        return await answer.json();
      } catch (error) {
        last = errorMessage(error);
        // Later calls reach the server that just failed after the others.
        this.servers = [...servers.filter((other) => other !== server), server];
      }
    }
    throw new Error(`The radio directory is not reachable right now (${last})`);
  }

  async search(criteria: RadioCriteria): Promise<RadioStation[]> {
    const { name, tag, countryCode, language, limit = 40, offset = 0 } = criteria;
    const { order = 'clickcount' } = criteria;
    return parseRadioStations(
      await this.get('stations/search', {
        name: name?.trim(),
        tag: tag?.trim().toLowerCase(),
        tagExact: tag?.trim() ? true : undefined,
        countrycode: countryCode?.trim().toUpperCase(),
        language: language?.trim().toLowerCase(),
        limit,
        offset,
        order,
        reverse: order === 'name' ? undefined : true,
        hidebroken: true,
      }),
    );
  }

  async popular(n = 40): Promise<RadioStation[]> {
    return parseRadioStations(await this.get(`stations/topclick/${n}`, { hidebroken: true }));
  }

  async topVoted(n = 40): Promise<RadioStation[]> {
    return parseRadioStations(await this.get(`stations/topvote/${n}`, { hidebroken: true }));
  }

  async byUuids(uuids: readonly string[]): Promise<RadioStation[]> {
    const asked = [...new Set(uuids.map((uuid) => uuid.trim()).filter(Boolean))];
    // Ids past the first 100 are not asked for. With none left there is no request at all.
    const first = asked.slice(0, mostUuids);
    if (!first.length) return [];
    const answer = await this.get('stations/byuuid', { uuids: first.join(','), hidebroken: true });
    const found = new Map(parseRadioStations(answer).map((station) => [station.uuid, station]));
    // Gives the stations in the order asked, whatever order the answer has, and skips ids that it
    // lacks.
    return first.flatMap((uuid) => found.get(uuid) ?? []);
  }

  async byUuid(uuid: string): Promise<RadioStation | undefined> {
    return (await this.byUuids([uuid]))[0];
  }

  async tags(n = 40): Promise<{ name: string; stations: number }[]> {
    // Asks for twice as many as wanted, 80 for 40, because the filter below drops empty names,
    // long ones and bare numbers such as '128'. Fewer than `n` may still come back.
    const params = { order: 'stationcount', reverse: true, limit: 2 * n, hidebroken: true };
    return rowsOf(await this.get('tags', params))
      .map(({ name, stationcount }) => ({
        name: cleanedText(name).toLowerCase(),
        stations: countOf(stationcount),
      }))
      .filter(({ name }) => name && name.length <= longestTagName && !/^\d+$/.test(name))
      .slice(0, n);
  }

  async countries(): Promise<{ code: string; name: string; stations: number }[]> {
    const params = { order: 'stationcount', reverse: true, hidebroken: true };
    return rowsOf(await this.get('countries', params))
      .map(({ iso_3166_1, name, stationcount }) => ({
        code: cleanedText(iso_3166_1).toUpperCase(),
        name: cleanedText(name),
        stations: countOf(stationcount),
      }))
      .filter(({ code, name }) => /^[A-Z]{2}$/.test(code) && name);
  }

  /** Tells the directory that a station is played, which orders its lists. */
  async countClick(uuid: string): Promise<void> {
    // A click that can't be counted is dropped, so playing never fails because of it.
    await this.get(`url/${encodeURIComponent(uuid)}`).catch(() => {});
  }
}

/**
 * Shared, so that its users have one lookup and one server order. Creating it sends nothing; the
 * first query does.
 */
export const radioDirectory = new RadioDirectoryClient();
