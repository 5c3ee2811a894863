import { changeKv, getKv } from '@/core/db';
import { markListItemDone, updateListItem } from '@/core/memory';
import type { ServerAction } from '@/core/radio';

const linksKey = 'actions:item-for';
const linksAtMost = 50;
type Links = Record<string, string>;

/** Notes which item of Your list an action is about. */
export const linkToItem = (actionId: string, itemId: string): Promise<Links> =>
  changeKv<Links>(linksKey, (links = {}) => {
    const others = Object.entries(links).filter(([id]) => id !== actionId);
    const entry: [string, string] = [actionId, itemId];
    return Object.fromEntries([...others, entry].slice(-linksAtMost));
  });

/** Brings Your list up to date with an action that was carried out. */
export async function noteInList({ id, type, result }: ServerAction): Promise<void> {
  const itemId = (await getKv<Links>(linksKey))?.value[id];
  if (!itemId) return;
  if (type === 'task.complete' || type === 'invite.respond') {
    await markListItemDone(itemId, 'call-in');
  }
  const { taskId, listId } = result ?? {};
  if (type === 'task.add' && typeof taskId === 'string' && typeof listId === 'string') {
    await updateListItem(itemId, { gtask: { listId, taskId } });
  }
}
