/*
 * Lists what is coming up with what the hosts know of each item, and lets the listener ask for a
 * closer look. Stored dossiers are matched to the items by versionKey, and an item without a match
 * falls back on its scripted one. The research desk reports its progress through onChange, which
 * updates the status line and reloads the dossiers when nothing runs any more. A look asked for
 * here goes through the same desk and reloads too.
 */
import { useEffect, useId, useState } from 'react';
import {
  AccountCard,
  Button,
  errorText,
  Icon,
  type IconName,
  OutsideLink,
  timeAgo,
  toast,
  useAsync,
} from '@/components';
import {
  allDossiers,
  type Dossier,
  type ResearchItem,
  type ResearchKind,
  researchDesk,
  versionKey,
} from '@/core/research';
import { countNoun } from '@/core/text';
import type { ResearchDay } from './researchCards';
import './research.css';

interface FoundOutCardProps {
  desk: ResearchDay;
  /** Whether the listener may ask for a look. */
  canLook: boolean;
  /**
   * Its value isn't shown; a change of it loads the dossiers again.
   */
  fresh: number;
}

/** What the hosts know of each thing that is coming up. */
export function FoundOutCard({ desk: { station, items }, canLook, fresh }: FoundOutCardProps) {
  const [status, setStatus] = useState(() => researchDesk.status());
  // The keys of looks asked for here and not yet settled. It is a list because several rows can be
  // waiting at once.
  const [looking, setLooking] = useState<readonly string[]>([]);
  const { data: dossiers = [], reload } = useAsync(allDossiers, [fresh]);
  // What onChange returns becomes the effect's cleanup.
  useEffect(
    () =>
      researchDesk.onChange((changed) => {
        setStatus(changed);
        // Skipped while something runs, since each report of progress would otherwise read all
        // dossiers again.
        if (!changed.running) reload();
      }),
    [reload],
  );

  // Both sides use the same versionKey, so a dossier whose key no longer equals the item's is
  // passed over. Of two with one key, the later in the list counts.
  const known = new Map(dossiers.map((dossier) => [versionKey(dossier), dossier]));
  const rows = items.map((item) => {
    const key = versionKey(item);
    return { key, item, d: known.get(key) ?? item.scripted };
  });
  // Scripted dossiers aren't counted, so the card turns 'ok' only when an AI has looked into at
  // least one of the rows.
  const looked = rows.filter(({ d }) => d.by === 'ai').length;

  const look = async (key: string, item: ResearchItem) => {
    // Marks the row busy at once, before the desk reports it as running. Both updates of this list
    // build on the latest value, so looks that overlap don't undo each other's marks.
    setLooking((keys) => [...keys, key]);
    try {
      const dossier = await researchDesk.research(item, station);
      // No dossier isn't an error: it has its own toast, which points to the missing AI brain.
      if (dossier) {
        toast.success(`${dossier.hostName || 'Your host'} looked into ${item.title}`);
      } else {
        toast({
          title: "Your hosts can't look things up right now",
          description: 'Check that a host on this station has an AI brain.',
        });
      }
    } catch (error) {
      toast.error('That did not work', errorText(error));
    }
    setLooking((keys) => keys.filter((other) => other !== key));
    // Comes after success, an empty answer and a failure alike, as the catch doesn't throw again.
    reload();
  };

  // Undefined when the desk works on something that isn't among these rows; deskText then says
  // "something coming up".
  const running = rows.find(({ key }) => key === status.running);
  return (
    <AccountCard
      id="found-out"
      icon="book-open"
      tone={looked > 0 ? 'ok' : 'neutral'}
      title="What your hosts found out"
      status={
        items.length > 0
          ? `${countNoun(items.length, 'thing')} coming up${looked > 0 ? `, ${looked} looked into` : ''}`
          : 'About what is coming up in your day'
      }
    >
      <p className="qn-research__desk" role="status">
        {status.running && <Icon name="spinner" size={14} />}
        {deskText(status, running?.d.title)}
      </p>
      {rows.map(({ key, item, d }) => (
        <FoundItem
          key={key}
          item={item}
          d={d}
          canLook={canLook}
          busy={looking.includes(key) || status.running === key}
          onLook={() => look(key, item)}
        />
      ))}
      {rows.length === 0 && (
        <p className="qn-research__quiet">
          Nothing coming up to look into right now. Events in the next 36 hours, important emails
          and top headlines show here.
        </p>
      )}
    </AccountCard>
  );
}

/**
 * With a running title "Dentist" and 2 queued it gives "Looking into Dentist. 2 more waiting";
 * with 2 queued and none running, "2 waiting to be looked into". With neither it gives undefined,
 * and the status paragraph stays in place, empty, ready to announce the next change.
 */
function deskText(
  { running, queued }: ReturnType<typeof researchDesk.status>,
  title = 'something coming up',
): string | undefined {
  if (running) return `Looking into ${title}${queued > 0 ? `. ${queued} more waiting` : ''}`;
  return queued > 0 ? `${queued} waiting to be looked into` : undefined;
}

/**
 * The Record type asks for an icon for each kind, so a new kind doesn't compile until it has one
 * here and a byline below.
 */
const kindIcons: Record<ResearchKind, IconName> = {
  calendar: 'calendar',
  email: 'mail',
  news: 'newspaper',
};

interface FoundItemProps {
  item: ResearchItem;
  d: Dossier;
  canLook: boolean;
  busy: boolean;
  onLook(): void;
}

/**
 * One row that folds out. The details stay in the page and are only hidden, so the id in
 * aria-controls always has its element. Sources are joined into a single entry, and an empty list
 * is passed on as empty, because joining it would give one blank bullet.
 */
function FoundItem({ item, d, canLook, busy, onLook }: FoundItemProps) {
  const [open, setOpen] = useState(false);
  const id = useId();
  const byAi = d.by === 'ai';
  const title = d.title || item.title;
  return (
    <div className="qn-found">
      <button
        type="button"
        className="qn-row qn-row--interactive"
        aria-expanded={open}
        aria-controls={id}
        onClick={() => setOpen(!open)}
      >
        <span className="qn-row__tile">
          <Icon name={kindIcons[item.kind]} size={18} />
        </span>
        <span className="qn-row__text">
          <span className="qn-row__title">{title}</span>
          {!open && (
            <span className="qn-row__subtitle">{busy ? 'Looking into it now...' : d.about}</span>
          )}
        </span>
        {byAi && (
          <span className="qn-found__mark" title={byline(d)}>
            <Icon name="sparkles" size={14} />
            Looked into
          </span>
        )}
        <Icon name={open ? 'chevron-down' : 'chevron-right'} size={18} />
      </button>
      <div id={id} className="qn-found__more" hidden={!open}>
        <p>{d.about}</p>
        <Facts label="Who" facts={d.who} />
        <Facts label="To prepare" facts={d.prepare} />
        <Links links={d.links} />
        <Facts label="Open questions" facts={d.questions} />
        <Facts label="Sources" facts={d.sources.length > 0 ? [d.sources.join(', ')] : []} />
        <p className="qn-research__quiet">
          {byline(d)}
          {byAi && ` · ${timeAgo(d.at)}`}
        </p>
        {canLook && (
          <Button size="sm" loading={busy} aria-label={`Look into ${title} now`} onClick={onLook}>
            {busy ? 'Looking into it' : 'Look into it now'}
          </Button>
        )}
      </div>
    </div>
  );
}

/**
 * Missing and empty lists leave out the heading too. Each fact is its own key, so the facts of one
 * list must differ.
 */
function Facts({ label, facts = [] }: { label: string; facts?: readonly string[] }) {
  if (facts.length === 0) return null;
  return (
    <div>
      <h4>{label}</h4>
      <ul>
        {facts.map((fact) => (
          <li key={fact}>{fact}</li>
        ))}
      </ul>
    </div>
  );
}

/** What strangers sent is followed only to the web. */
function Links({ links = [] }: Pick<Dossier, 'links'>) {
  const web = links.filter(({ url }) => /^https?:\/\//i.test(url));
  if (web.length === 0) return null;
  return (
    <div>
      <h4>Links</h4>
      <ul>
        {web.map(({ url, label }) => (
          <li key={url}>
            <OutsideLink href={url}>{label?.trim() || hostOf(url)}</OutsideLink>
          </li>
        ))}
      </ul>
    </div>
  );
}

const hostOf = (url: string): string =>
  (URL.canParse(url) && new URL(url).hostname.replace(/^www\./, '')) || 'Link';

const scriptedBylines: Record<ResearchKind, string> = {
  email: 'From the email itself',
  news: 'From the headline itself',
  calendar: 'From the event itself',
};

/**
 * An AI dossier with no host name reads "Looked into by your host". Others say where the text came
 * from, by kind.
 */
const byline = ({ by, hostName, kind }: Dossier): string =>
  by === 'ai' ? `Looked into by ${hostName || 'your host'}` : scriptedBylines[kind];
