/*
 * Draws the update card from props alone, without a store of its own. Missing info means either a
 * load under way or a server that didn't answer. With info, small helpers derive the status line,
 * the badge and the text from the same record, and a newer release adds its title, date, link and
 * notes.
 */
import {
  AccountActions,
  AccountCard,
  type AccountCardProps,
  AccountHint,
  Button,
  OutsideLink,
  SkeletonText,
  timeAgo,
} from '@/components';
import type { ServerUpdateInfo } from '@/core/server';
import { webAddress } from './releaseNotes';
import { ReleaseNotes } from './releaseNotesView';

/**
 * The two flags are separate: `loading` matters only while there is no info, whereas `checking`
 * puts the button of a filled card in its busy state.
 */
export interface UpdateCardProps {
  info: ServerUpdateInfo | undefined;
  loading: boolean;
  checking: boolean;
  onCheck(): void;
  onRetry(): void;
}

/**
 * Shared by both forms of the card, so icon and title hold still when the info arrives.
 */
const card = { icon: 'server', title: 'Server updates' } as const;

export function UpdateCardView({ info, loading, checking, onCheck, onRetry }: UpdateCardProps) {
  if (!info) {
    return (
      <AccountCard {...card} status={loading ? 'Asking your server' : 'Your server did not answer'}>
        {loading ? (
          <SkeletonText lines={2} />
        ) : (
          <AccountActions>
            <Button onClick={onRetry}>Try again</Button>
          </AccountActions>
        )}
      </AccountCard>
    );
  }
  const { enabled, error } = info;
  // The release is shown only when the server calls it available. When it is also the version
  // already running, `latest` may still be filled in.
  const latest = info.available ? info.latest : undefined;
  return (
    <AccountCard
      {...card}
      tone={latest ? 'signal' : 'neutral'}
      status={statusText(info)}
      badge={updateBadge(info)}
    >
      {latest ? <Release current={info.current} latest={latest} /> : <p>{currentText(info)}</p>}
      {!enabled && (
        <AccountHint>
          Update checks are off on this server (UPDATE_CHECK=off). Updating works the same way; see
          the release page on GitHub.
        </AccountHint>
      )}
      {enabled && error && <AccountHint>Last try: {error}.</AccountHint>}
      {enabled && (
        <AccountActions>
          <Button loading={checking} onClick={onCheck}>
            Check now
          </Button>
        </AccountActions>
      )}
    </AccountCard>
  );
}

/**
 * The order decides: switched-off checks win over everything, then a known release, then the time
 * of the last check.
 */
function statusText({ current, enabled, available, latest, checkedAt }: ServerUpdateInfo): string {
  if (!enabled) return `Tembrel ${current} · update checks are off`;
  if (available && latest) return `Tembrel ${latest.version} is available`;
  return `Tembrel ${current} · ${checkedAt ? `checked ${timeAgo(checkedAt)}` : 'not checked yet'}`;
}

/**
 * "Up to date" needs a check that has taken place. With checks off, or none done yet, there is no
 * badge rather than an unproven claim.
 */
function updateBadge({
  enabled,
  available,
  checkedAt,
}: ServerUpdateInfo): AccountCardProps['badge'] {
  if (available) return { label: 'Update', tone: 'warm', dot: true };
  return enabled && checkedAt ? { label: 'Up to date', tone: 'ok' } : undefined;
}

/**
 * Claims "the newest version" only when checks are on and a release is known to compare with.
 * Otherwise the sentence just names the running version, and with checks off the line about the
 * daily question is dropped.
 */
function currentText({ current, enabled, latest }: ServerUpdateInfo): string {
  const runs = `This server runs Tembrel ${current}${enabled && latest ? ', the newest version.' : '.'}`;
  return enabled
    ? `${runs} It asks GitHub once a day whether a newer one is out and tells you here and on Home.`
    : runs;
}

/**
 * The release record without its undefined case, which the card has ruled out before it draws one.
 */
type Latest = NonNullable<ServerUpdateInfo['latest']>;

function Release({ current, latest }: { current: string; latest: Latest }) {
  const { version, name, publishedAt, notes } = latest;
  // An address that isn't http or https gives undefined, and the link is left out.
  const page = webAddress(latest.url);
  // A missing name or date drops out together with its separator: with only a date the line is the
  // date, with neither it is empty.
  const about = [name, publishedAt && dateText(publishedAt)].filter(Boolean).join(' · ');
  return (
    <>
      <div>
        <p className="qn-release__title">
          Tembrel {version} is available (this server runs {current}).
        </p>
        <p className="qn-release__about">
          {about}
          {about && page && ' · '}
          {page && <OutsideLink href={page}>Release page</OutsideLink>}
        </p>
      </div>
      {notes && <ReleaseNotes notes={notes} />}
    </>
  );
}

/**
 * An unreadable date gives an empty string, which the caller filters out, instead of the words
 * "Invalid Date". The undefined locale means the reader's own.
 */
function dateText(at: number | string): string {
  const date = new Date(at);
  return Number.isNaN(date.getTime())
    ? ''
    : date.toLocaleDateString(undefined, { month: 'short', day: 'numeric', year: 'numeric' });
}
