/*
 * Keeps the tables of what the hosts may read and change at Google, and the steps that switch
 * these rights on and off. Switching on a right that lacks its permission starts with `askToRead`
 * or `askToWrite`. If the sign-in ends on this page, they check the returned session and store the
 * setting. If the page leaves for Google, the address it returns to names the permission, and
 * `takeUpGrant` does the same work from there. In both cases a setting goes on only after the
 * permission has been found.
 */
import { type IconName, toast } from '@/components';
import { getActionsStatus } from '@/core/agent';
import type { ConnectionSettings } from '@/core/db';
import { type AccountSession, googleApi, googleYouTubeApi } from '@/core/server';
import { countNoun } from '@/core/text';
import { account, settingsStore } from '@/stores';
import { changeConnections } from '../changeConnections';
import { enableEmailSegment } from './enableEmailSegment';

/** What the hosts may read at Google; its id is also the name of Google's permission. */
export interface GoogleRead {
  /**
   * Serves three ends: finding the row, asking Google, and as the `enable` value in the return
   * address. For these rows they have to be the same word.
   */
  id: string;
  label: string;
  description: string;
  icon: IconName;
  isOn(connections: ConnectionSettings): boolean;
  /**
   * Gives back a change to apply to the stored connections, not a finished value, so that
   * neighbouring settings can be carried over.
   */
  set(on: boolean): (connections: ConnectionSettings) => ConnectionSettings;
  /** Reads a little and says what was there. */
  check(): Promise<string>;
}

export const googleReadRows: readonly GoogleRead[] = [
  {
    id: 'calendar',
    label: 'Google Calendar',
    description:
      'What is coming up, from every calendar you see in Google Calendar, with the details (who is invited, the video call, what to prepare). Holiday and other calendars you only subscribe to are mentioned, never turned into to-dos.',
    icon: 'calendar',
    isOn: ({ calendar }) => calendar?.google === true,
    // The ICS links share this object with the Google switch and would be lost if they were not
    // copied.
    set:
      (google) =>
      ({ calendar }) => ({ calendar: { google, icsUrls: calendar?.icsUrls ?? [] } }),
    async check() {
      // An answer without a number of calendars counts as one calendar.
      const { events, calendars = 1 } = await googleApi.calendar(36);
      return `${countNoun(events.length, 'event')} in the next 36 hours, from ${countNoun(calendars, 'calendar')}`;
    },
  },
  {
    id: 'gmail',
    label: 'Gmail',
    description:
      'Unread mail, important first. Hosts say who wrote and what it is about, and read a message when it matters or when you ask on a call-in. Links and addresses are never read out, and mail never makes them do anything.',
    icon: 'mail',
    isOn: ({ email }) => email?.gmail === true,
    // The same goes for IMAP mail, which is connected on another card.
    set:
      (gmail) =>
      ({ email }) => ({ email: { gmail, imap: email?.imap ?? false } }),
    async check() {
      // Without a total from the server, the messages received are counted. Important ones are
      // counted among the received messages only, so a total of 23 with two important ones reads
      // “23 unread, 2 important”.
      const { messages, unread = messages.length } = await googleApi.email(10);
      const important = messages.filter((message) => message.important).length;
      return `${unread} unread${important > 0 ? `, ${important} important` : ''}`;
    },
  },
  {
    id: 'youtube',
    label: 'YouTube',
    description: 'Your playlists and Liked videos for stations (Settings, Music services).',
    icon: 'video',
    isOn: ({ youtube }) => youtube?.connected === true,
    // Needs nothing from the stored connections, as this object is built with no other field.
    set: (connected) => () => ({ youtube: { connected } }),
    async check() {
      const { playlists } = await googleYouTubeApi.playlists();
      return `${countNoun(playlists.length, 'playlist')} including Liked videos`;
    },
  },
];

/** What the hosts may change at Google, after a yes. */
export interface GoogleWrite {
  /**
   * The key under `connections.actions`. The same right can have three names: the calendar row is
   * `calendar` in the settings, `calendarEvents` as a permission and `calendarWrite` in the
   * server's status.
   */
  kind: 'calendar' | 'tasks';
  /** The name of Google's permission, and the server's word for it. */
  scope: string;
  flag: 'calendarWrite' | 'tasks';
  label: string;
  icon: IconName;
  textOn: string;
  textOff: string;
  /**
   * Title of the message after a return from Google; `stopped` is the one after switching off.
   */
  allowed: string;
  stopped: string;
}

/**
 * A row's `scope` must differ from the ids of the read rows, because `takeUpGrant` searches those
 * first.
 */
export const googleWriteRows: readonly GoogleWrite[] = [
  {
    kind: 'calendar',
    scope: 'calendarEvents',
    flag: 'calendarWrite',
    label: 'Hosts can add to my calendar',
    icon: 'calendar-plus',
    textOn:
      'Adds, moves, renames and deletes your own events and answers invitations, only after you say yes or tap Yes. New events never invite anyone; when an event has guests, Google tells them about a change. An invitation from someone new stays in Gmail until you answer it there.',
    textOff: 'Asks Google to let Tembrel add events to your calendar.',
    allowed: 'Your hosts can add to your calendar',
    stopped: 'Your hosts stopped adding to your calendar',
  },
  {
    kind: 'tasks',
    scope: 'tasks',
    flag: 'tasks',
    label: 'Hosts can use my Google Tasks',
    icon: 'list-checks',
    textOn:
      'Your open tasks show up in Your list. Adding, ticking off, changing, moving or deleting a task happens only after you say yes or tap Yes.',
    textOff: 'Asks Google to let Tembrel read and change your Google Tasks.',
    allowed: 'Your hosts can use your Google Tasks',
    stopped: 'Your hosts stopped using your Google Tasks',
  },
];

export const googleRevokeHint =
  'To remove the permission completely, disconnect Google or visit your Google Account permissions.';

/**
 * `undefined` without a session as well as for an account that has no Google linked.
 */
export const googleIdentity = (session: AccountSession | undefined) =>
  session?.user.identities?.find(({ provider }) => provider === 'google');

/**
 * Missing scopes count as not granted.
 */
const hasScope = (session: AccountSession | undefined, scope: string): boolean =>
  googleIdentity(session)?.scopes?.includes(scope) === true;

const notAllowed = () => toast({ title: 'Google did not allow it, so nothing changed.' });

export async function switchRead(row: GoogleRead, on: boolean): Promise<void> {
  await changeConnections(row.set(on));
  // After the setting is stored. Switching Gmail off leaves the stations' email segments as they
  // are.
  if (on && row.id === 'gmail') await enableEmailSegment();
}

/**
 * The other actions are spread in first, so switching tasks off and on again keeps the chosen task
 * lists.
 */
export const switchWrite = ({ kind }: GoogleWrite, on: boolean): Promise<unknown> =>
  changeConnections(({ actions }) => ({ actions: { ...actions, [kind]: on } }));

/** Where Google sends the listener back to, and what to switch on then. */
const backTo = (scope: string) => `/settings/connections?enable=${scope}`;

/** Asks Google. Where the page leaves for it this never ends, and `takeUpGrant` goes on. */
export async function askToRead(row: GoogleRead, scopes = [row.id]): Promise<void> {
  const session = await account.auth.connectGoogle(scopes, backTo(row.id));
  // Without a session nothing is known to have been refused, so it ends without a message.
  if (!session) return;
  // Coming back from Google is no proof of a yes, so the permission is looked up. Only the row's
  // own one counts, even when more were asked for.
  if (hasScope(session, row.id)) await switchRead(row, true);
  else notAllowed();
}

/**
 * Differs from reading in that the server is asked too when the session does not show the
 * permission.
 */
export async function askToWrite(row: GoogleWrite): Promise<void> {
  const session = await account.auth.linkGoogle([row.scope], backTo(row.scope));
  if (!session) return;
  if (await mayWrite(row, session)) await switchWrite(row, true);
  else notAllowed();
}

/** The session may not have heard of a new permission yet; the server has. */
const mayWrite = async ({ scope, flag }: GoogleWrite, session: AccountSession) =>
  hasScope(session, scope) || (await getActionsStatus(true))?.[flag] === true;

/** Switches on what the listener went to Google for. */
export async function takeUpGrant(scope: string, session: AccountSession): Promise<void> {
  // Read from the store at the moment of return, not from what a card last drew.
  const { connections } = settingsStore.getState().settings;
  const read = googleReadRows.find(({ id }) => id === scope);
  if (read) {
    // Only the session is asked here, and a missing permission passes without a message. A row
    // that is already on is left alone, so Gmail does not turn the email segment on again in
    // stations where it was switched off.
    if (hasScope(session, scope) && !read.isOn(connections)) await switchRead(read, true);
    return;
  }
  const write = googleWriteRows.find((row) => row.scope === scope);
  // The text comes from the address, so it may fit no row; then nothing happens.
  if (!write) return;
  if (!(await mayWrite(write, session))) return void notAllowed();
  // Already on, so neither the setting nor the message is needed.
  if (connections.actions?.[write.kind]) return;
  await switchWrite(write, true);
  toast.success(write.allowed, 'Only after you say yes.');
}
