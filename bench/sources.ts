import type { CalendarEvent, EmailMessage, ImapSettings } from '@/core/server';
import { type Reply, type Routes, refusal } from './peer';
import { type BenchUser, scopesOf, type Users } from './users';

/** What the listener's other accounts hold; a test changes it in place. */
export interface BenchSources {
  events: CalendarEvent[];
  /** How many calendars the events come from. */
  calendars: number;
  /** Unread mail, in Gmail and in the mailbox. */
  messages: EmailMessage[];
  /** The one login that the mail servers know. */
  mailbox: Required<Pick<ImapSettings, 'host' | 'user' | 'password'>>;
}

export const benchSources = (): BenchSources => ({
  events: [
    {
      id: 'event-1',
      title: 'Lunch with Noor',
      start: Date.now() + 3 * 3_600_000,
      end: Date.now() + 4 * 3_600_000,
      source: 'google',
    },
  ],
  calendars: 1,
  messages: [
    {
      id: 'mail-1',
      from: 'Noor <noor@example.com>',
      subject: 'The keys',
      snippet: 'I left them with your neighbour.',
      at: Date.now() - 600_000,
      important: true,
    },
  ],
  mailbox: { host: 'imap.example.com', user: 'ada', password: 'app password' },
});

/** Google as the server reads it, and one mailbox for each user. */
export function sourceRoutes(users: Users, sources: BenchSources): Routes {
  const mailboxes = new Map<BenchUser, ImapSettings>();

  /** Google answers only for what the listener has allowed. */
  const allowed = (scope: string, answer: () => unknown) => (_: unknown, user: BenchUser) =>
    scopesOf(user).includes(scope)
      ? { json: answer() }
      : refusal(403, 'missing_scope', 'Google has not allowed that. Connect it again.');

  const unread = () => sources.messages.length;

  /** A form without a password stands for the saved one, as on the real server. */
  const login = (form: ImapSettings, user: BenchUser): ImapSettings | undefined => {
    const password = form.password ?? mailboxes.get(user)?.password;
    const { mailbox } = sources;
    const fits =
      form.host === mailbox.host && form.user === mailbox.user && password === mailbox.password;
    return fits ? { ...form, password } : undefined;
  };
  const refused: Reply = refusal(
    400,
    'imap_login',
    'The mail server refused the user name or password.',
  );

  return users.only({
    'GET /api/agent/status': (_, user) => ({
      json: {
        tools: {
          calendar: scopesOf(user).includes('calendar'),
          gmail: scopesOf(user).includes('gmail'),
          imap: mailboxes.has(user),
        },
      },
    }),
    'GET /api/google/calendar': allowed('calendar', () => ({
      events: sources.events,
      calendars: sources.calendars,
      timeZone: 'America/New_York',
    })),
    'GET /api/google/gmail': allowed('gmail', () => ({
      messages: sources.messages,
      unread: unread(),
    })),
    'GET /api/google/watch': () => ({ json: {} }),
    'GET /api/imap': (_, user) => {
      const { password, ...account } = mailboxes.get(user) ?? {};
      return { json: { configured: mailboxes.has(user), ...account } };
    },
    'POST /api/imap/test': ({ json }, user) =>
      login(json as ImapSettings, user) ? { json: { unread: unread() } } : refused,
    'PUT /api/imap': ({ json }, user) => {
      const account = login(json as ImapSettings, user);
      if (!account) return refused;
      mailboxes.set(user, account);
      return { json: { unread: unread() } };
    },
    'DELETE /api/imap': (_, user) => {
      mailboxes.delete(user);
      return { status: 204 };
    },
    'GET /api/imap/summary': () => ({ json: { messages: sources.messages, unread: unread() } }),
  });
}
