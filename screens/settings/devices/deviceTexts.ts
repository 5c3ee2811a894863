/*
 * Turns device records and the devices state into the words that the views show, and sorts or
 * filters the records on the way. Nothing here keeps state or reads the clock: the current time
 * comes in as an argument, so a text ages only when its caller passes a newer one. For the
 * summary, devicesSummary splits the list, picks a case by phase, and for a ready device hands the
 * approved ones on through readySummary to readyText.
 */
import type { DeviceRecord, DevicesState } from '@/core/devices';
import {
  capitalized,
  countNoun,
  dayMs,
  dayStart,
  errorMessage,
  formatTime,
  hourMs,
  isStorageFull,
  minuteMs,
} from '@/core/text';
import { offlineText } from '@/stores';

export type Platform = DeviceRecord['platform'];

/**
 * The Record type asks for a name for each platform, so a new one in DeviceRecord doesn't compile
 * until it is named here.
 */
export const platformNames: Record<Platform, string> = {
  desktop: 'Computer',
  android: 'Android',
  web: 'Web browser',
  ios: 'iPhone or iPad',
  other: 'Device',
};

export const songCountText = (count: number): string => countNoun(count, 'song');

/** Midnights, since a day has 23 or 25 hours twice a year. */
const daysBetween = (a: number, b: number): number =>
  Math.round((dayStart(b) - dayStart(a)) / dayMs);

/**
 * Goes from fine to coarse, and each test relies on the ones above it having failed. Seen 90
 * minutes ago, a device is past the minute tests, and 1.5 is floored to "1 h ago".
 */
export function lastSeenText(at: number | undefined, now: number): string {
  // Zero counts as not known, just like a missing time.
  if (!at) return 'Offline';
  // A time ahead of now, as from a clock that runs fast, gives "just now" and not a negative age.
  const elapsed = Math.max(0, now - at);
  if (elapsed < minuteMs) return 'Last seen just now';
  if (elapsed < hourMs) return `Last seen ${Math.floor(elapsed / minuteMs)} min ago`;
  if (elapsed < dayMs) return `Last seen ${Math.floor(elapsed / hourMs)} h ago`;
  // From here on midnights count, not hours. Seen on Monday at 23:00 and read on Wednesday at
  // 01:00, only 26 hours have passed, but it says "2 days ago".
  const days = daysBetween(at, now);
  // Zero can happen too: on a day of 25 hours, 24 of them can pass before midnight.
  if (days <= 1) return 'Last seen yesterday';
  if (days < 7) return `Last seen ${days} days ago`;
  // The year is given only when it differs from the current one.
  const isThisYear = new Date(at).getFullYear() === new Date(now).getFullYear();
  const year = isThisYear ? {} : ({ year: 'numeric' } as const);
  return `Last seen ${formatTime(at, { month: 'short', day: 'numeric', ...year })}`;
}

/**
 * Makes "Last seen 5 min ago" into "5 min ago" for other openings. The words cut here must stay
 * the same as those in lastSeenText, since replace leaves a text without them as it is.
 */
const sinceText = (at: number, now: number) => lastSeenText(at, now).replace('Last seen ', '');

export const presenceText = ({ online, lastSeenAt }: DeviceRecord, now: number): string =>
  online ? 'Online' : lastSeenText(lastSeenAt, now);

export const resetText = (at: number, now: number): string => `Reset ${sinceText(at, now)}`;

/**
 * The time is tested first, as a missing one would come back from sinceText as "Offline".
 */
export const askedText = (at: number | undefined, now: number): string =>
  at ? `Asked ${sinceText(at, now)}` : 'Wants to join';

/**
 * A device that serves without a catalog has no count to give, so it says only "Sharing". An empty
 * catalog is still counted.
 */
export function sharingText({ status, serves, catalog }: DeviceRecord): string {
  if (status !== 'approved' || !serves) return 'Not sharing';
  return catalog ? `Shares ${songCountText(catalog.count)}` : 'Sharing';
}

export const noSharingText =
  'This browser plays music from your devices. It does not share its own.';

export const sharingExplanation = (platform: Platform): string =>
  ({
    desktop:
      "Your other devices can play this computer's music while Tembrel runs, also in the tray.",
    android: "Your other devices can play this phone's music while Tembrel is open or playing.",
    web: noSharingText,
    ios: noSharingText,
    other: noSharingText,
  })[platform];

/**
 * Has to agree with sharingExplanation, which tells the same two platforms that their music can be
 * played elsewhere.
 */
export const platformServes = (platform: Platform): boolean =>
  platform === 'desktop' || platform === 'android';

/**
 * Keeps computers and Android devices even while they serve nothing, so that readyText can say
 * they are not sharing. Another platform gets in only when it does serve.
 */
export const sharingDevices = (devices: readonly DeviceRecord[]): DeviceRecord[] =>
  devices.filter(({ serves, platform }) => serves || platformServes(platform));

/** Devices may share a name. */
export function joinNames(names: readonly string[]): string {
  // Counts equal names. A Map keeps the order in which keys were first set, so the names come out
  // in the order they came in: Phone, Laptop, Phone gives "Phone (2) and Laptop".
  const counts = new Map<string, number>();
  for (const name of names) counts.set(name, (counts.get(name) ?? 0) + 1);
  // The default makes an empty list come out as an empty text, which callers test for to use other
  // words.
  const [first = '', second, third, ...more] = [...counts].map(([name, count]) =>
    count > 1 ? `${name} (${count})` : name,
  );
  // More than three names are cut to two and a number. The third is then not named, so it is added
  // to the count: four different names give two names "and 2 more". The number is of different
  // names, not of devices.
  if (!second) return first;
  if (!third) return `${first} and ${second}`;
  return more.length
    ? `${first}, ${second} and ${more.length + 1} more`
    : `${first}, ${second} and ${third}`;
}

/**
 * The verb goes by the number of devices, before equal names are joined, so two called Phone give
 * "Phone (2) are online now."
 */
export const onlineNowText = (names: readonly string[]): string =>
  names.length ? `${joinNames(names)} ${names.length === 1 ? 'is' : 'are'} online now.` : '';

/**
 * Only a full storage or a real Error may speak for itself, and only if its message isn't empty.
 * Whatever else was thrown gets the general sentence.
 */
export const devicesErrorText = (error: unknown): string =>
  (isStorageFull(error) || error instanceof Error) && errorMessage(error)
    ? errorMessage(error)
    : 'Something went wrong. Try again.';

/**
 * Base sensitivity ignores case and accents in the order. One collator is kept, since making one
 * for each comparison would be slow.
 */
const byName = new Intl.Collator('en', { sensitivity: 'base' }).compare;

/** The others: who asks to join, newest first, and who belongs, those within reach first. */
export function splitDevices({ me, devices }: Pick<DevicesState, 'me' | 'devices'>): {
  pending: DeviceRecord[];
  approved: DeviceRecord[];
} {
  // While this device isn't known, me is missing and no id equals undefined, so the whole list
  // stays.
  const others = devices.filter(({ id }) => id !== me?.id);
  // A device with neither time counts as 0 and so sorts last among those that ask.
  const askedAt = ({ requestedAt, createdAt }: DeviceRecord) => requestedAt ?? createdAt ?? 0;
  // Each filter makes a new array, so sorting in place leaves the state's own list alone. Among
  // the approved, an online b against an offline a gives 1 - 0 = 1 and goes first; when both are
  // alike, the 0 lets the names decide.
  return {
    pending: others
      .filter(({ status }) => status === 'pending')
      .sort((a, b) => askedAt(b) - askedAt(a)),
    approved: others
      .filter(({ status }) => status === 'approved')
      .sort(
        (a, b) => Number(b.online ?? false) - Number(a.online ?? false) || byName(a.name, b.name),
      ),
  };
}

/**
 * What a short view of the devices needs. With kind "none" the texts are empty and there is
 * nothing to say.
 */
export interface DevicesSummary {
  kind: 'setup' | 'pending' | 'devices' | 'none';
  title: string;
  text: string;
  /** No other device is known yet. */
  invite?: boolean;
  /** At most three, to draw. */
  shown: readonly DeviceRecord[];
}

/**
 * The base that the other summaries are spread from, so that each sets just what differs.
 */
const none: DevicesSummary = { kind: 'none', title: '', text: '', shown: [] };
const namesOf = (devices: readonly DeviceRecord[]) => devices.map(({ name }) => name);

/** How it stands with the listener's devices, in a line. */
export function devicesSummary(state: DevicesState): DevicesSummary {
  // The names below keep this order, so devices within reach are named first.
  const { pending, approved } = splitDevices(state);
  const setup = { ...none, kind: 'setup' } as const;
  switch (state.phase) {
    case 'off':
    case 'join': {
      const sharing = approved.filter(({ serves }) => serves);
      // Takes the first group that has anyone in it: those that serve, else the approved, else
      // those that only asked to join. With all three empty it falls to the invitation.
      const named = [sharing, approved, pending].find(({ length }) => length);
      if (!named)
        return {
          ...setup,
          title: 'Your devices',
          text: 'Play the music on your computer and phone wherever you use Tembrel.',
          invite: true,
        };
      const start = state.phase === 'join' ? 'Connect this device' : 'Set up Your devices';
      return {
        ...setup,
        title: 'Play music from your other devices',
        text: `${start} to play music from ${joinNames(namesOf(named))}.`,
      };
    }
    case 'reset':
      return {
        ...setup,
        title: 'Your devices was reset',
        text: 'Connect this device again to play music from your other devices.',
      };
    case 'pending': {
      // With no approved device the names are an empty text, and the general words step in.
      const where = joinNames(namesOf(approved)) || 'one of your devices';
      return {
        ...none,
        kind: 'pending',
        title: 'Waiting for approval',
        text: `Approve this device on ${where}, or use your recovery key.`,
      };
    }
    case 'ready':
      return readySummary(sharingDevices(approved));
    // Phases such as loading, signed-out and error have no summary.
    default:
      return none;
  }
}

/**
 * Draws the devices that share and are online, or the first three of the whole list when there are
 * none.
 */
function readySummary(devices: readonly DeviceRecord[]): DevicesSummary {
  if (!devices.length) return none;
  const sharing = devices.filter(({ serves }) => serves);
  const online = sharing.filter((device) => device.online);
  return {
    kind: 'devices',
    title: 'Your devices',
    text: readyText(devices, sharing, online),
    shown: (online.length ? online : devices).slice(0, 3),
  };
}

function readyText(
  devices: readonly DeviceRecord[],
  sharing: readonly DeviceRecord[],
  online: readonly DeviceRecord[],
): string {
  // The lists narrow from devices to sharing to online, so the tests run from the narrowest to the
  // widest. The first device found decides the wording.
  const [only] = online;
  if (only) {
    // A device without a catalog adds nothing: with 120 songs on one and no catalog on the other,
    // the two together count 120.
    const songs = online.reduce((sum, { catalog }) => sum + (catalog?.count ?? 0), 0);
    const who = online.length === 1 ? only.name : `${online.length} devices online`;
    return `${who} · ${songCountText(songs)}`;
  }
  // Nobody is online from here on, so a device that shares can only be told of as offline.
  const [first] = sharing;
  if (first)
    return sharing.length === 1 ? offlineText(first) : 'Your devices that share music are offline';
  return devices.length === 1
    ? `${capitalized(devices[0]?.name ?? '')} is not sharing its music`
    : 'Your devices are not sharing their music';
}
