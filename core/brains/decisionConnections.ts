/*
 * Keeps the listener's decision connections and the choice of the active one in a single key-value
 * record. Reads and updates both start from a cleaned copy of that record, so an entry that cannot
 * be used is ignored at once and gone after the next change. 'off' and 'included' are choices
 * without a stored profile; their connection is built when asked for. The check at the end guards
 * saving and also serves callers about to use a connection.
 */
import { changeKv, getKv } from '@/core/db';
import { isOnlineEdition, serverClient } from '@/core/server';
import { newId } from '@/core/text';

export type DecisionKind = 'off' | 'included' | 'yat' | 'openai' | 'compatible' | 'chat';

/** A way to the small model that decides which host answers a line. */
export interface DecisionConnection {
  id: string;
  kind: DecisionKind;
  name?: string;
  /** With the version path. */
  base: string;
  model: string;
  key?: string;
  timeoutMs?: number;
  /** Asks a chat model not to think first. */
  skipReasoning?: boolean;
}

export interface DecisionConnections {
  /**
   * The id of a profile, or 'off' or 'included'.
   */
  active: string;
  profiles: DecisionConnection[];
}

/** What a new connection of each kind starts with. */
export const decisionKinds: Record<DecisionKind, Pick<DecisionConnection, 'model' | 'base'>> = {
  off: { model: '', base: '' },
  included: { model: '', base: '' },
  yat: { model: 'yat-latest', base: 'https://api.kestrane.com/v1' },
  openai: { model: 'gpt-6-luna', base: 'https://api.openai.com/v1' },
  compatible: { model: '', base: '' },
  chat: { model: '', base: '' },
};

/** An `auth:` record stays on this device, with its keys. */
const kvId = 'auth:decision-models';

const builtIn = (kind: 'off' | 'included'): DecisionConnection => ({
  id: kind,
  kind,
  ...decisionKinds[kind],
});

export const hasIncludedModel = (): boolean => isOnlineEdition() && serverClient.signedIn;

/**
 * Counts only while no record with a list of profiles exists. After the first change the stored
 * choice holds, whether or not the listener is signed in.
 */
const defaults = (): DecisionConnections => ({
  active: hasIncludedModel() ? 'included' : 'off',
  profiles: [],
});

/**
 * Tests the shape only: an empty model passes here and fails in checkDecisionConnection. Own keys
 * are asked for, so a kind such as 'toString' does not pass as an inherited name.
 */
const isConnection = (saved: Partial<DecisionConnection> | null): boolean =>
  Object.hasOwn(decisionKinds, saved?.kind ?? '') &&
  [saved?.id, saved?.base, saved?.model].every((text) => typeof text === 'string');

/** Another version or a broken write may have left what nothing here can use. It costs itself only. */
function readable(stored: Partial<DecisionConnections> | null | undefined): DecisionConnections {
  if (!Array.isArray(stored?.profiles)) return defaults();
  const profiles = stored.profiles.filter(isConnection);
  // If the active profile was just filtered out, its id is no longer found and the choice falls
  // back to 'off' rather than to another profile.
  const active = ['included', ...profiles.map(({ id }) => id)].find((id) => id === stored.active);
  return { active: active ?? 'off', profiles };
}

export async function decisionConnections(): Promise<DecisionConnections> {
  return readable((await getKv<DecisionConnections>(kvId))?.value);
}

export async function activeDecisionConnection(): Promise<DecisionConnection> {
  const { active, profiles } = await decisionConnections();
  const saved = profiles.find(({ id }) => id === active);
  return saved ?? builtIn(active === 'included' ? 'included' : 'off');
}

async function change(update: (stored: DecisionConnections) => DecisionConnections): Promise<void> {
  await changeKv<DecisionConnections>(kvId, (stored) => update(readable(stored)));
}

export async function setActiveDecisionConnection(id: string): Promise<void> {
  await change((stored) => {
    // Tested inside the update, against the same profiles that are written back with the new
    // choice.
    const isKnown = ['off', 'included', ...stored.profiles.map((saved) => saved.id)].includes(id);
    if (!isKnown) throw new Error('Unknown decision connection');
    return { ...stored, active: id };
  });
}

/** Checks and keeps a connection, and makes it the active one. */
export async function saveDecisionConnection(
  connection: Omit<DecisionConnection, 'id'> & { id?: string },
): Promise<DecisionConnection> {
  // An empty id counts as none and is replaced too.
  const saved = { ...connection, id: connection.id || newId() };
  checkDecisionConnection(saved);
  await change(({ profiles }) => {
    // A known id is replaced in its place, so the order of the list stays; a new one goes to the
    // end.
    const isStored = profiles.some(({ id }) => id === saved.id);
    return {
      active: saved.id,
      profiles: isStored
        ? profiles.map((profile) => (profile.id === saved.id ? saved : profile))
        : [...profiles, saved],
    };
  });
  return saved;
}

/**
 * Removing the active connection switches decisions off. Removing another leaves the choice alone.
 */
export async function removeDecisionConnection(id: string): Promise<void> {
  await change(({ active, profiles }) => ({
    active: active === id ? 'off' : active,
    profiles: profiles.filter((profile) => profile.id !== id),
  }));
}

/**
 * URL keeps the brackets around an IPv6 host name, so the last entry needs them.
 */
const thisComputer = ['localhost', '127.0.0.1', '[::1]'];

/** Fails with the first thing that keeps a connection from working. */
export function checkDecisionConnection(connection: Omit<DecisionConnection, 'id'>): void {
  const { kind, base, model, key, timeoutMs } = connection;
  if (kind === 'off' || kind === 'included') return;
  const need = (isGood: boolean, message: string) => {
    if (!isGood) throw new Error(message);
  };
  // No timeout is fine, as decide then uses its default. 300 passes; 299 and 300.5 do not.
  need(
    timeoutMs === undefined ||
      (Number.isInteger(timeoutMs) && timeoutMs >= 300 && timeoutMs <= 15_000),
    'Choose a timeout between 300 and 15000 milliseconds.',
  );
  const addressProblem = 'Enter a model server base URL without credentials or query parameters.';
  // Must come before new URL, which would throw its own error on unreadable text instead of this
  // message.
  need(URL.canParse(base), addressProblem);
  const url = new URL(base);
  // Paths are appended to the base as text, so after a query or a fragment they would become part
  // of it.
  need(
    /^https?:$/.test(url.protocol) && !url.username && !url.password && !url.search && !url.hash,
    addressProblem,
  );
  need(model.trim() !== '', 'Enter the decision model ID.');
  need(kind === 'chat' || kind === 'compatible' || Boolean(key?.trim()), 'Enter an API key.');
  need(
    !key || url.protocol === 'https:' || thisComputer.includes(url.hostname),
    'Use HTTPS before sending a key to another device.',
  );
}
