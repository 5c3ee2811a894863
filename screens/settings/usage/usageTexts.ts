/*
 * Turns the usage numbers of the month into sentences for the listener. Both usageNotice, which
 * picks one message for the whole account, and includedText, which describes a single sheet, read
 * the meters through usageReading, so a category that is "off" counts as absent in both.
 * Everything here is computed from the arguments, without state. The checks in usageNotice run
 * from the most to the least serious, and the later ones rely on the earlier ones having failed.
 */
import { andList, capitalized, countNoun } from '@/core/text';
import {
  type UsageCategory,
  type UsageReading,
  type UsageStatus,
  usageCategories,
} from './usageStore';

const usageCategoryNames: Record<UsageCategory, string> = {
  brain: 'Tembrel AI',
  voice: 'Tembrel Voices',
  premium: 'Premium voices',
  lite: 'Backup voices',
  decision: 'Tembrel Decisions (Yat)',
};

export function usageReading(
  usage: UsageStatus | undefined,
  category: UsageCategory,
): UsageReading | undefined {
  // A missing status, a missing meter and "off" all come out as undefined, so callers have one
  // case to handle.
  const reading = usage?.meters[category];
  return reading?.state === 'off' ? undefined : reading;
}

/** Of listening, as far as it is known. */
function hoursText(hours: number | undefined): string {
  // The empty text is falsy, which lets callers fall back to a percentage or drop the phrase.
  if (hours === undefined) return '';
  if (hours < 1) return 'less than an hour';
  // Rounds to whole hours: 1.4 gives 1 and 2.5 gives 3. Anything below 1, 0 included, was answered
  // above.
  return `about ${countNoun(Math.round(hours), 'hour')}`;
}

export function renewalText({ renewsAt }: UsageStatus): string {
  if (!renewsAt) return 'your renewal';
  return new Date(renewsAt).toLocaleDateString(undefined, {
    month: 'long',
    day: 'numeric',
    year: 'numeric',
  });
}

const namesOf = (categories: readonly UsageCategory[]) =>
  categories.map((category) => usageCategoryNames[category]).join(' and ');

export interface UsageNotice {
  /** How bad it is; "reached" and "paused" change what the listener hears. */
  mark: 'reached' | 'paused' | 'backup' | 'premium-reached' | 'near';
  text: string;
}

/** The one thing worth saying about the month's usage, with what fills in. */
export function usageNotice(usage: UsageStatus): UsageNotice | undefined {
  // "lite" is left out because used-up backup voices change nothing while the normal ones last.
  // They count through hasBackup alone.
  const inState = (state: string) =>
    usageCategories.filter(
      (category) => category !== 'lite' && usageReading(usage, category)?.state === state,
    );
  const usedUp = inState('reached');
  const near = inState('near');
  const backup = usageReading(usage, 'lite');
  const hasBackup = backup !== undefined && backup.state !== 'reached';
  // Keeps what no other Tembrel voice covers. With voice "reached" and lite "near" this is empty,
  // and the backup notice further down applies; with lite "reached" too, voice stays in the list.
  const missing = usedUp.filter(
    (category) => category !== 'premium' && !(category === 'voice' && hasBackup),
  );
  const until = renewalText(usage);

  // The pause comes first and replaces the other texts; the mark still tells whether something is
  // used up as well.
  if (usage.paused) {
    return {
      mark: missing.length ? 'reached' : 'paused',
      text: 'Tembrel AI is taking a short break for everyone today. The scripted fallback and this device’s voice fill in; the music keeps playing.',
    };
  }
  if (missing.length) {
    const text = `You used this month’s ${namesOf(missing)}. ${fillIn(missing)} until ${until}.`;
    return { mark: 'reached', text };
  }
  // With nothing missing, a used-up voice can only mean that a backup is there.
  if (usedUp.includes('voice')) {
    const text = `You used this month’s Tembrel Voices. Your hosts speak with a backup voice until ${until}.`;
    return { mark: 'backup', text };
  }
  // Just premium can be left now: a used-up brain or decision would have been missing, and voice
  // was handled above.
  if (usedUp.length) {
    const text = `You used this month’s premium voices. Your hosts speak with their standard Tembrel voice until ${until}.`;
    return { mark: 'premium-reached', text };
  }
  return near.length
    ? { mark: 'near', text: `You used 80% of this month’s ${namesOf(near)}.` }
    : undefined;
}

function fillIn(missing: readonly UsageCategory[]): string {
  const standIns = [
    missing.includes('brain') && 'the scripted fallback',
    missing.includes('voice') && 'this device’s voice',
  ].filter((standIn) => standIn !== false);
  // For brain and decision this gives "The scripted fallback fills in, and your hosts settle among
  // themselves who answers". A list that isn't empty and holds no premium gives at least one part.
  const parts = [
    standIns.length > 0 && `${andList(standIns)} ${standIns.length > 1 ? 'fill' : 'fills'} in`,
    missing.includes('decision') && 'your hosts settle among themselves who answers',
  ].filter((part) => part !== false);
  return capitalized(parts.join(', and '));
}

/** How much of what a sheet sets up is left, and what takes over then. */
export function includedText(
  kind: 'brain' | 'voices',
  usage: UsageStatus | undefined,
): string | undefined {
  const own = usageReading(usage, kind === 'brain' ? 'brain' : 'voice');
  if (!own) return undefined;
  // Hours win over the percentage. Without them, 85 percent used gives "15%", and a value above
  // 100 stops at "0%".
  const left = hoursText(own.hoursLeft) || `${Math.max(0, 100 - own.percent)}%`;
  const start =
    own.state === 'reached' ? 'This month is used up' : `${left} of listening left this month`;
  if (kind === 'brain') return `${start}. The scripted fallback fills in when it runs out.`;

  const premium = hoursText(usageReading(usage, 'premium')?.hoursLeft);
  const backup = usageReading(usage, 'lite');
  // Empty when the hours are unknown, and then the brackets below are left out too.
  const backupLeft = hoursText(backup?.hoursLeft);
  const next =
    backup && backup.state !== 'reached'
      ? `Backup voices take over when it runs out${backupLeft && ` (${backupLeft})`}, then this device's voice.`
      : "This device's voice fills in when it runs out.";
  return `${start}${premium && `, premium voices ${premium}`}. ${next}`;
}
