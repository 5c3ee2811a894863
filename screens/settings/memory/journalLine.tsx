/*
 * Draws one line of what happened on the radio, with icon, wording and time, and lets the listener
 * delete it. The page that groups the lines by day uses journalDayLabel for the headings.
 */
import { Icon, IconButton, type IconName, runAction } from '@/components';
import type { JournalEntry } from '@/core/db';
import { deleteJournalEntry } from '@/core/memory';
import { dayKey, dayMs, formatTime } from '@/core/text';
import { dateOf } from '../aboutMe/dates';

type Kind = JournalEntry['kind'];

/**
 * A kind without an entry, such as breakSkipped, shows its bare text. One without an icon below
 * gets the radio.
 */
const prefixes: Partial<Record<Kind, string>> = {
  said: 'You said',
  app: 'Your AI app said',
  headsup: 'Heads-up',
  gotit: 'You said got it',
  liked: 'You liked',
  skipped: 'You skipped',
  requested: 'You asked for',
};

const icons: Partial<Record<Kind, IconName>> = {
  app: 'sparkles',
  headsup: 'megaphone',
  gotit: 'megaphone',
  liked: 'heart',
  requested: 'music',
  skipped: 'next',
  breakSkipped: 'next',
  said: 'speech',
};

function journalLineText({ kind, text }: Pick<JournalEntry, 'kind' | 'text'>): string {
  const prefix = prefixes[kind];
  // Only spoken words get quotes: `said` gives You said: "more jazz", while `liked` puts the text
  // after its prefix unquoted.
  const said = kind === 'said' || kind === 'app' ? `"${text}"` : text;
  return prefix ? `${prefix}: ${said}` : said;
}

/**
 * Noon matters just after midnight: at 00:30 following a 23-hour day, 24 hours back is 23:30 two
 * days ago, and yesterday would be missed.
 */
export function journalDayLabel(day: string, now: number): string {
  if (day === dayKey(now)) return 'Today';
  // Half a day back from noon is yesterday also when the clocks change.
  if (day === dayKey(new Date(now).setHours(12) - dayMs)) return 'Yesterday';
  const options = { weekday: 'long', month: 'short', day: 'numeric' } as const;
  // A day that dateOf can't read is shown as stored.
  return dateOf(day)?.toLocaleDateString('en-US', options) ?? day;
}

export function JournalLine({ r, onChanged }: { r: JournalEntry; onChanged(): void }) {
  const remove = async () => {
    // The parent reads anew only when runAction reports success.
    if (await runAction(() => deleteJournalEntry(r.id))) onChanged();
  };
  return (
    <div className="qn-memory-line">
      <Icon name={icons[r.kind] ?? 'radio'} size={18} />
      <p className="qn-memory-line__text">
        {journalLineText(r)}
        <small>{formatTime(r.at, { hour: 'numeric', minute: '2-digit' })}</small>
      </p>
      <IconButton
        icon="close"
        label="Delete this line"
        aria-label={`Delete this line: ${r.text}`}
        size="sm"
        onClick={remove}
      />
    </div>
  );
}
