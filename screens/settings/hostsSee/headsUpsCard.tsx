/*
 * Shows a settings card with two choices that are saved in the `headsUps` part of the connection
 * settings, above a log of the latest heads-ups. The choices are read from `settingsStore` and go
 * back through `switchConnections`. The log comes from `listHeadsUps`, which runs again when the
 * half-minute tick moves or when the parent raises `fresh`. The same tick is the "now" of each
 * row, so the list and its "ago" texts move together.
 */
import { AccountCard, Badge, type IconName, Select, timeAgo, useAsync, useNow } from '@/components';
import type { ConnectionSettings } from '@/core/db';
import { type HeadsUp, headsUpWatch, listHeadsUps } from '@/core/headsup';
import { settingsStore } from '@/stores';
import { switchConnections } from '../changeConnections';
import { LogList, LogRow } from '../logRow';
import './research.css';

/**
 * Both the reload of the list and the age shown in each row follow this interval, so a shorter one
 * also means more reads.
 */
const refreshMs = 30_000;
const shownHeadsUps = 8;

const breakInOptions = [
  {
    value: 'now',
    label: 'Right away',
    hint: 'A quick word over the music, like real radio, then the song goes on. At most 3 an hour.',
  },
  { value: 'after', label: 'After the song', hint: 'At the end of the song that is playing.' },
  {
    value: 'off',
    label: 'Off',
    hint: 'Urgent things wait for the next break, like everything else.',
  },
];

const reminderLeadOptions = [
  { value: '0', label: 'Off' },
  { value: '5', label: '5 minutes before' },
  { value: '10', label: '10 minutes before' },
  { value: '15', label: '15 minutes before' },
];

/**
 * Being a `Record` over the kinds, this stops compiling when a kind is added to the type without a
 * label and an icon here.
 */
const headsUpKinds: Record<HeadsUp['kind'], { label: string; icon: IconName }> = {
  cancelled: { label: 'Cancelled', icon: 'calendar-x' },
  moved: { label: 'Moved', icon: 'calendar-clock' },
  new: { label: 'New', icon: 'calendar-plus' },
  changed: { label: 'Changed', icon: 'calendar' },
  invite: { label: 'Invitation', icon: 'mail-question' },
  urgent: { label: 'Urgent email', icon: 'mail-warning' },
  reminder: { label: 'Reminder', icon: 'alarm' },
};

/**
 * Merges over what is stored, so one select can't wipe the other's value: `{ breakIn: 'off' }`
 * over `{ breakIn: 'now', remindMin: 5 }` gives `{ breakIn: 'off', remindMin: 5 }`. Spreading a
 * missing `headsUps` is harmless.
 */
const change = (changed: ConnectionSettings['headsUps']) =>
  switchConnections(({ headsUps }) => ({ headsUps: { ...headsUps, ...changed } }));

/**
 * One that hasn't aired has no `airedAt` and goes by `at`. Sorting and the row text both use this,
 * so the order on screen agrees with the times shown.
 */
const shownAt = ({ airedAt, at }: HeadsUp) => airedAt ?? at;

/** How urgent news reaches the air, and what was told lately. */
export function HeadsUpsCard({ fresh }: { fresh: number }) {
  const connections = settingsStore(({ settings }) => settings.connections);
  // Defaults fill in only for undefined. A stored `remindMin` of 0 stays 0 and selects "Off".
  const { breakIn = 'now', remindMin = 10 } = connections.headsUps ?? {};
  const tick = useNow(refreshMs);
  const { data } = useAsync(listHeadsUps, [tick, fresh]);
  // `toSorted` leaves the loaded array as it is. The result stays undefined until there is data,
  // which is how the card tells "Loading..." from an empty list.
  const latest = data?.toSorted((a, b) => shownAt(b) - shownAt(a)).slice(0, shownHeadsUps);
  // Counted among the rows kept above, so the badge never shows more than `shownHeadsUps`.
  const waiting = latest?.filter(({ state }) => state === 'pending').length ?? 0;
  const inBreaksOnly = breakIn === 'off';
  return (
    <AccountCard
      id="headsups"
      icon="bell"
      tone={inBreaksOnly ? 'neutral' : 'warm'}
      title="Heads-ups"
      status="Your hosts tell you when something important changes"
      badge={inBreaksOnly ? { label: 'In breaks only' } : { label: 'On', tone: 'ok', dot: true }}
    >
      <Select
        label="Break in for urgent things"
        value={breakIn}
        options={breakInOptions}
        hint={breakInOptions.find(({ value }) => value === breakIn)?.hint}
        onChange={(breakIn) => change({ breakIn })}
      />
      <Select
        label="Meeting reminders"
        value={String(remindMin)}
        options={reminderLeadOptions}
        hint="For meetings with other people or a video call: who, what to bring, and that the link is there."
        onChange={(minutes) => change({ remindMin: Number(minutes) })}
      />
      <p className="qn-research__quiet">{watchText(connections)}</p>
      {waiting > 0 && (
        <Badge tone="warm" className="qn-research__start">
          {waiting} waiting
        </Badge>
      )}
      {latest && latest.length > 0 ? (
        <LogList>
          {latest.map((one) => (
            <HeadsUpRow key={one.id} h={one} now={tick} />
          ))}
        </LogList>
      ) : (
        <p className="qn-research__quiet">
          {latest
            ? 'Nothing yet. Recent heads-ups show up here: what was said, when, and why it counted.'
            : 'Loading...'}
        </p>
      )}
    </AccountCard>
  );
}

/**
 * The watch status is read during render and not subscribed to, so a newer `lastCheck` appears
 * with the next render, at the latest when the card's tick moves. Before the first check the
 * bracket is left out.
 */
function watchText({ calendar, email }: ConnectionSettings): string {
  // One source of either sort is enough for the longer text. An empty `icsUrls` list counts the
  // same as a missing one.
  if (!calendar?.google && !calendar?.icsUrls?.length && !email?.gmail && !email?.imap) {
    return 'Connect your calendar or email below, and your hosts will tell you when something important changes.';
  }
  const { lastCheck } = headsUpWatch.status();
  const last = lastCheck ? ` (last check ${timeAgo(lastCheck)})` : '';
  return `While the radio plays, your hosts check your calendar and email every 2 to 3 minutes${last}. A meeting cancelled or moved, something new starting soon, and urgent email from a real person count. Newsletters and promotions never do. Each heads-up is told once.`;
}

/**
 * The spoken words are the title, and the bare fact stands in while `said` is empty or missing.
 */
function HeadsUpRow({ h, now }: { h: HeadsUp; now: number }) {
  // Another version of the app may know more kinds.
  const { label, icon } = headsUpKinds[h.kind] ?? headsUpKinds.changed;
  return (
    <LogRow
      icon={icon}
      tone={h.major ? 'warm' : undefined}
      title={h.said || h.fact}
      lines={[h.why, [label, timeAgo(shownAt(h), now), stateText(h)].join(' · ')]}
    />
  );
}

/**
 * The checks run from settled to open: what is neither snoozed nor aired falls through to the last
 * line, where `major` picks the wording. An aired one whose `via` isn't 'breakin' reads as told in
 * a break.
 */
function stateText({ state, via, major }: HeadsUp): string {
  if (state === 'snoozed') return 'You said got it';
  if (state === 'aired') return via === 'breakin' ? 'Told over the music' : 'Told in a break';
  return major ? 'Coming up' : 'Waiting for the next break';
}
