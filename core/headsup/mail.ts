import type { ConnectionSettings } from '@/core/db';
import { type EmailMessage, googleApi, type WatchedMessage } from '@/core/server';
import { cachedFetch } from './cachedFetch';
import { fromServer } from './readSource';

const maxAgeMs = 10 * 60_000;
const maxMails = 6;

export const gmailKey = 'email:gmail';
export const imapKey = 'email:imap';

/** Not every server names the address apart; a sender without one counts as a stranger. */
function withAddress<Mail extends EmailMessage>(mail: Mail): Mail {
  const address = mail.address || /(?:^|<)([^<>\s]+@[^<>\s]+)>?$/.exec(mail.from.trim())?.[1];
  return address ? { ...mail, address } : mail;
}

/** A watched message as the mail cache keeps it. */
export function storedMailItem({
  bulk: _bulk,
  reply: _reply,
  starred: _starred,
  gmailImportant,
  ...mail
}: WatchedMessage): EmailMessage {
  const important = mail.important || gmailImportant;
  return withAddress({ ...mail, ...(important && { important }) });
}

/** The newest mail of all mailboxes, important ones first. */
export async function fetchEmail(
  email: ConnectionSettings['email'],
  { fresh = false } = {},
): Promise<EmailMessage[]> {
  const read = async (key: string, ask: () => Promise<{ messages: EmailMessage[] }>) => {
    const load = async () => (await fromServer(ask)).messages;
    return (await cachedFetch(key, fresh ? 0 : maxAgeMs, load)).value ?? [];
  };
  const mails = await Promise.all([
    email?.gmail ? read(gmailKey, () => googleApi.email()) : [],
    email?.imap ? read(imapKey, () => googleApi.imap.summary()) : [],
  ]);
  return mails
    .flat()
    .map(withAddress)
    .sort((a, b) => Number(b.important ?? false) - Number(a.important ?? false) || b.at - a.at)
    .slice(0, maxMails);
}
