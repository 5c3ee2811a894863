import { isLocalModel, listProviders, type ModelProvider, type ProviderKind } from './placement';
import { probeLocalModel } from './route';

const throttleMs = 15_000;

const lastProbes = new Map<string, number>();

/** Asks the models at home whether they are there, each at most once in a while unless forced. */
export async function checkProviders(
  kind: ProviderKind,
  providers: readonly ModelProvider[],
  force = false,
): Promise<void> {
  const now = Date.now();
  const due = providers.filter(
    (provider) =>
      isLocalModel(kind, provider) &&
      (force || now - (lastProbes.get(`${kind}:${provider.id}`) ?? 0) > throttleMs),
  );
  // Before the first one answers: whoever asks meanwhile need not ask again.
  for (const { id } of due) lastProbes.set(`${kind}:${id}`, now);
  await Promise.all(due.map((provider) => probeLocalModel(kind, provider)));
}

async function checkPlaced(on: (deviceId: string) => boolean, force: boolean): Promise<void> {
  const placed = (await listProviders()).filter(
    ({ provider: { runsOn } }) => runsOn?.deviceId && on(runsOn.deviceId),
  );
  await Promise.all(placed.map(({ kind, provider }) => checkProviders(kind, [provider], force)));
}

/** After a device came or went: what is placed on it. */
export const recheckDevice = (deviceId: string): Promise<void> =>
  checkPlaced((id) => id === deviceId, true);

/** Once other devices can be reached: what is placed on them. */
export const checkPlacedElsewhere = (thisDevice: string): Promise<void> =>
  checkPlaced((id) => id !== thisDevice, false);
