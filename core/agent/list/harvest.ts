/*
 * Gathers list proposals from three sources: calendar events, mails and shared Notion pages.
 * Events and mails go to their own modules together with the matching dossier, while pages are
 * read here from the to-do list in their text. The results are joined in that order without
 * removing duplicates, and nothing is stored.
 */
import type { CalendarEvent, EmailMessage } from '@/core/headsup';
import type { ListProposal } from '@/core/memory';
import type { Dossier } from '@/core/research';
import type { NotionNote } from '@/core/server';
import { carefulCheck, outsideText } from '@/core/text';
import { dueFromText } from './dueFromText';
import { eventItems } from './eventItems';
import { mailItems } from './mailItems';

export interface HarvestInput {
  calendar?: readonly CalendarEvent[];
  email?: readonly EmailMessage[];
  notion?: readonly NotionNote[];
  /** By "calendar:<event id>" and "email:<mail id>". */
  dossiers?: ReadonlyMap<string, Dossier>;
  /** By address, in lower case: the listener has written to it before. */
  known?: Readonly<Record<string, boolean>>;
  now: number;
  tz: string;
  /** Each is on unless it is false. */
  from?: { mail?: boolean; events?: boolean; notion?: boolean };
}

/** What the hosts have read that the listener has to do. */
export function harvestListItems({
  calendar = [],
  email = [],
  notion = [],
  dossiers = new Map(),
  known = {},
  now,
  tz,
  from = {},
}: HarvestInput): ListProposal[] {
  const fromEvents = calendar.flatMap((event) =>
    eventItems(event, dossiers.get(`calendar:${event.id}`), now, tz),
  );
  // Mails get the whole calendar even when proposals from events are off, because a held
  // invitation is dropped once its event is there. A mail without an address counts as from an
  // unknown sender.
  const fromMail = email.flatMap((mail) =>
    mailItems(mail, {
      events: calendar,
      dossier: dossiers.get(`email:${mail.id}`),
      isKnown: known[mail.address?.toLowerCase() ?? ''] === true,
      tz,
    }),
  );
  return [
    ...(from.events === false ? [] : fromEvents),
    ...(from.mail === false ? [] : fromMail),
    ...(from.notion === false ? [] : notion.flatMap((note) => noteItems(note, now, tz))),
  ];
}

/**
 * The list ends at the first full stop followed by white space or the end of the text, so the dot
 * in "version 1.2" does not cut it short.
 */
const openTodos = /Open to-dos: (.*?)(?:\.(?:\s|$)|$)/s;

/** The open to-dos of a shared page. */
function noteItems({ id, title, text }: NotionNote, now: number, tz: string): ListProposal[] {
  const [, list = ''] = openTodos.exec(text) ?? [];
  return list
    .split(';')
    .slice(0, 8)
    .flatMap((part): ListProposal[] => {
      // "Renew passport by June 1 (and 3 more)" becomes "Renew passport by June 1".
      const told = part.replace(/\s*\(and \d+ more\)\s*$/, '').trim();
      const check = carefulCheck(told);
      const what = outsideText(told, 140);
      // A text without the heading gives one empty part, which is dropped here. Instructions are
      // left out altogether, while other careful findings are kept with a flag.
      if (!what || check.instructs) return [];
      // A note brings no time of writing, so words like "tomorrow" count from now.
      const due = dueFromText(told, now, tz);
      const label = `Notion: ${outsideText(title, 50)}`;
      return [
        {
          what,
          kind: due ? 'deadline' : 'todo',
          ...(due && { due: due.due, dueAllDay: due.allDay }),
          source: { type: 'notion', id, label },
          ...(check.careful && { flags: { careful: true, why: check.why } }),
        },
      ];
    });
}
