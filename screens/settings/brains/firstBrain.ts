import { hostsStore, providersStore } from '@/app/stores';
import { runAction, toast } from '@/components';
import { hostHasBrain } from '@/core/brains';
import { type Brain, getHost, type Host } from '@/core/db';
import { andList } from '@/core/text';
import type { BrainDraft } from './brainDraft';

/** Saves a brain. Hosts who all read scripted lines start to think with a new one. */
export async function saveBrainForHosts(draft: BrainDraft): Promise<void> {
  const { brains, saveBrain } = providersStore.getState();
  const { hosts, save } = hostsStore.getState();
  const isFirst =
    !draft.id && hosts.length > 0 && !hosts.some((host) => hostHasBrain(host, brains));

  const saved = await saveBrain(draft);
  const title = `${saved.name} saved`;
  if (!isFirst) {
    toast.success(title);
    return;
  }
  for (const host of hosts) await save({ ...host, brainId: saved.id });
  toast({
    title,
    description: `${andList(hosts.map(({ name }) => name))} now think with it.`,
    tone: 'success',
    duration: 8000,
    action: { label: 'Undo', onClick: () => void runAction(() => takeBack(saved, hosts)) },
  });
}

/** Only the brain goes back: the rest of a host may have changed meanwhile. */
async function takeBack(brain: Brain, before: readonly Host[]): Promise<void> {
  const { save } = hostsStore.getState();
  for (const { id, brainId } of before) {
    const host = await getHost(id);
    if (host?.brainId === brain.id) await save({ ...host, brainId });
  }
}
