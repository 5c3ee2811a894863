import { runAction, toast } from '@/components';
import { hostHasBrain } from '@/core/brains';
import { type Brain, getHost, type Host } from '@/core/db';
import { andList } from '@/core/text';
import { hostsStore } from '@/stores';

/**
 * Tells that a brain was saved. Hosts who all read scripted lines start to think with a new one;
 * `before` are the brains from before it was saved.
 */
export async function welcomeBrain(saved: Brain, before: readonly Brain[]): Promise<void> {
  const { hosts, save } = hostsStore.getState();
  const title = `${saved.name} saved`;
  const isNew = !before.some(({ id }) => id === saved.id);
  if (!isNew || !hosts.length || hosts.some((host) => hostHasBrain(host, before))) {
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
