/*
 * Lists the calendars that the listener added by a share link and lets them add or remove links.
 * The links live in the connection settings, next to the Google Calendar switch, and both adding
 * and removing go through `changeLinks`. `LinkListEditor` does the editing and hands back changes,
 * not finished lists.
 */
import { AccountCard, AccountHint, runAction } from '@/components';
import { forgetCalendarLink } from '@/core/headsup';
import { countNoun } from '@/core/text';
import { settingsStore } from '@/stores';
import { changeConnections } from '../changeConnections';
import { LinkListEditor } from './linkListEditor';

/**
 * Takes a function of the stored list, so a change builds on what is stored at that moment and not
 * on what was last drawn. The calendar settings are built anew, so the Google switch has to be
 * copied along.
 */
const changeLinks = (change: (urls: readonly string[]) => string[]) =>
  changeConnections(({ calendar }) => ({
    calendar: { google: calendar?.google ?? false, icsUrls: change(calendar?.icsUrls ?? []) },
  }));

/** The calendar's text goes with its link. */
async function removeLink(url: string): Promise<void> {
  // The link goes first: if storing the change fails, the calendar's text is kept as well.
  await changeLinks((stored) => stored.filter((other) => other !== url));
  await forgetCalendarLink(url);
}

export function CalendarLinksCard() {
  // The fallback stands outside the selector, which would otherwise return a new array on every
  // call and look like a change each time.
  const urls = settingsStore(({ settings }) => settings.connections.calendar?.icsUrls) ?? [];
  return (
    <AccountCard
      icon="calendar-range"
      tone={urls.length > 0 ? 'ok' : 'neutral'}
      title="Calendar links (ICS)"
      status={
        urls.length > 0 ? countNoun(urls.length, 'calendar') : 'Any calendar that has a share link'
      }
    >
      <LinkListEditor
        kind="ics"
        urls={urls}
        onChange={changeLinks}
        onRemove={(url) => runAction(() => removeLink(url))}
        placeholder="https://… .ics or webcal://…"
      />
      <AccountHint>
        Outlook, iCloud, Proton, Fastmail and Google all offer a secret ICS link in their calendar
        sharing settings. Anyone with the link can read the calendar, so keep it to yourself.
      </AccountHint>
    </AccountCard>
  );
}
