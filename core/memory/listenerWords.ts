import { snoozeLastHeadsUp } from '@/core/headsup';
import { isAcknowledgement } from '@/core/text';
import { journalGotIt, journalSaid } from './journal';

/** Keeps what the listener said to the hosts; a short "got it" quiets the reminder it answers. */
export async function noteListenerWords(said: string): Promise<void> {
  if (isAcknowledgement(said)) {
    const headsUp = await snoozeLastHeadsUp().catch(() => undefined);
    if (headsUp) await journalGotIt(headsUp.title);
  }
  await journalSaid(said);
}
