import { getKv, putKv } from '@/core/db';
import { hourMs, takeWords } from '@/core/text';

export const chatThreadKey = 'chat:thread';
export const chatOnAirKey = 'chat:onair';
const airedKey = 'chat:aired';

const freshMs = 2 * hourMs;
const textAtMost = 160;
const opening = "In the station's chat earlier, the listener wrote to the hosts: ";
const hint = ' (you may mention it once, warmly)';

interface ChatThread {
  messages?: { who: string; text: string; at: number }[];
}

/** What the listener last wrote in the station's chat, once, when they let the chat on air. */
export async function chatNoteForAir(now = Date.now()): Promise<string | undefined> {
  const read = <T>(key: string) =>
    getKv<T>(key).then(
      (record) => record?.value,
      () => undefined,
    );
  if ((await read<boolean>(chatOnAirKey)) !== true) return undefined;
  const [thread, aired = 0] = await Promise.all([
    read<ChatThread>(chatThreadKey),
    read<number>(airedKey),
  ]);
  const message = thread?.messages?.findLast(
    ({ who, at }) => who === 'you' && at > aired && now - at < freshMs,
  );
  if (!message) return undefined;
  await putKv(airedKey, message.at).catch(() => {});
  return `${opening}"${message.text.slice(0, textAtMost)}"${hint}`;
}

/** What the listener wrote, of a note that is worded for a brain; nothing for any other note. */
export function chatWords(note: string): string | undefined {
  if (!note.startsWith(opening) || !note.endsWith(hint)) return undefined;
  const text = note.slice(opening.length + 1, -hint.length - 1);
  return takeWords(text, textAtMost - 1);
}
