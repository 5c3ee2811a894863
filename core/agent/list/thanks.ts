/*
 * Finds open items that a mail of thanks seems to settle, and gives a reason that names the sender
 * and the subject. A mail must first sound like thanks and pass the careful check; then an item
 * must concern its sender and share its topic. Nothing is written here: the caller stores the
 * suggestion.
 */
import type { ListItem } from '@/core/db';
import type { EmailMessage } from '@/core/headsup';
import { carefulCheck, outsideText, textSimilarity } from '@/core/text';
import { listTokens } from '../words';
import { firstNameOf, nameOf } from './senders';

const thanks =
  /\b(?:thanks?|thank you|got (?:it|them|the)|received|appreciate|perfect|all set|looks good|just what (?:i|we) needed)\b/i;
/**
 * Words that belong to thanking itself, which say nothing about the topic.
 */
const thanksTokens = listTokens('send email thank get');

function isAbout({ who = '', source }: ListItem, { from, address }: EmailMessage): boolean {
  if (address && source.address === address.toLowerCase()) return true;
  const [person, sender] = [who.toLowerCase(), from.toLowerCase()];
  const firstName = firstNameOf(from).toLowerCase();
  // Both names must be non-empty, since any text starts with and contains the empty string.
  return !!person && ((!!firstName && person.startsWith(firstName)) || sender.includes(person));
}

/** Items that a mail of thanks says are done: the hosts ask about them. */
export function thanksSuggestsDone(
  mails: readonly EmailMessage[],
  items: readonly ListItem[],
): { itemId: string; why: string }[] {
  return mails.flatMap((mail) => {
    const { from, subject, snippet = '', body = '' } = mail;
    const text = [subject, snippet, body.slice(0, 400)].join('\n');
    if (!thanks.test(text) || carefulCheck(text).careful) return [];
    const said = new Set(listTokens(text));
    const why = `${nameOf(from)} wrote: ${outsideText(subject, 80)}`;
    return items
      .filter((item) => {
        // An item made at or after the time of the mail can't be what it gives thanks for.
        if (item.suggestDone || item.flags?.careful || item.createdAt >= mail.at) return false;
        if (!isAbout(item, mail)) return false;
        // Names prove no shared topic: for "Send Ana the invoice", a mail from Ana must share a
        // word like "invoice", not just "Ana".
        const people = new Set([...listTokens(`${from} ${item.who ?? ''}`), ...thanksTokens]);
        return (
          listTokens(item.what).some((token) => said.has(token) && !people.has(token)) ||
          textSimilarity(text, item.what) > 0.25
        );
      })
      .map((item) => ({ itemId: item.id, why }));
  });
}
