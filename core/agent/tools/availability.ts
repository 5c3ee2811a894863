/*
 * Decides whether a tool can work now and, if not, gives a reason with the words that tell the
 * listener how to fix it. The checks run from the broadest obstacle to the narrowest, and the
 * first one that fails is the one reported.
 */
import type { Availability, OffReason, ToolEnv } from '../types';

const googleSwitches = {
  tasks: 'Hosts can use my Google Tasks',
  calendar: 'Hosts can add to my calendar',
} as const;

export type GoogleService = keyof typeof googleSwitches;

const googleSettings = 'Settings, Connections, Google:';

/** How the listener turns on what is off. */
export const fixTexts = {
  signIn: 'Sign in to Tembrel in Settings, Account, then connect the service',
  online: 'Tembrel cannot be reached right now; it works again when the connection is back',
  calendarSwitch: `${googleSettings} turn on "${googleSwitches.calendar}"`,
  tasksSwitch: `${googleSettings} turn on "${googleSwitches.tasks}"`,
  lookups: 'Settings, What your hosts can see: turn on "Hosts can look things up"',
  web: 'Settings, What your hosts can see: turn on "Search the web"',
  notion: 'Settings, Connections, Notion: connect Notion and pick the pages the hosts may read',
  notionWrite: 'Settings, Connections, Notion: turn on "Hosts may add notes when I ask"',
  list: 'Your list, Your list settings: turn on "Keep Your list"',
  email: 'Settings, Connections: connect Gmail or an email account',
  calendar: 'Settings, Connections, Google: connect Google Calendar, or add a calendar feed',
  notWorking: 'It is not working right now',
} as const;

export const available: Availability = { ok: true };

export const unavailable = (reason: OffReason, fix: string): Availability => ({
  ok: false,
  reason,
  fix,
});

export function needsServer({ signedIn, online }: ToolEnv): Availability {
  // Being signed out is reported before being offline, as a connection alone would not help then.
  if (!signedIn) return unavailable('signed-out', fixTexts.signIn);
  return online ? available : unavailable('offline', fixTexts.online);
}

/** Whether the hosts may change the listener's Google Tasks or calendar. */
export function googleWriteReady(env: ToolEnv, service: GoogleService): Availability {
  const reachable = needsServer(env);
  if (!reachable.ok) return reachable;
  // A switch that was never set counts as off.
  if (!env.connections.actions?.[service]) {
    return unavailable('switched-off', fixTexts[`${service}Switch`]);
  }
  // Without a Google status the permission is unknown and the tool stays available. A status that
  // lacks the grant, even an empty object, gives "missing-permission".
  const granted = env.google?.[service === 'tasks' ? 'tasks' : 'calendarWrite'];
  if (env.google && !granted) {
    const fix = `${googleSettings} turn "${googleSwitches[service]}" off and on again and allow it in Google`;
    return unavailable('missing-permission', fix);
  }
  return available;
}

/**
 * The list is on by default: only an explicit false turns it off, so missing tracker settings
 * leave it available.
 */
export const listEnabled = ({ connections }: ToolEnv): Availability =>
  connections.tracker?.enabled === false ? unavailable('switched-off', fixTexts.list) : available;
