import { getKv, putKv } from '@/core/db';
import { hourMs } from '@/core/text';

export const chatThreadKey = 'chat:thread';
export const chatOnAirKey = 'chat:onair';
const airedKey = 'chat:aired';

const freshMs = 2 * hourMs;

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
  return `In the station's chat earlier, the listener wrote to the hosts: "${message.text.slice(0, 160)}" (you may mention it once, warmly)`;
}
