/*
 * The page where listeners see, change and delete what the hosts remember. useMemories reads cards
 * and journal and reads them again when memoryEvents tells of a change; Memory hands both lists
 * down together with `refresh`, which the cards below call after a change of their own.
 * LearningCard stands apart and works on the settings. While a card is being edited, CardsCard
 * keeps a copy of it, so that a new reading can't take the open form away.
 */
import { useCallback, useEffect, useRef, useState } from 'react';
import {
  AccountActions,
  AccountCard,
  AccountHint,
  Badge,
  Button,
  ConfirmSheet,
  runAction,
  Toggle,
  timeAgo,
  toast,
  useAsync,
  useKeptFocus,
} from '@/components';
import { hostHasBrain } from '@/core/brains';
import type { JournalEntry, MemoryCard } from '@/core/db';
import {
  allCards,
  cardKindLabels,
  cardKinds,
  forgetEverything,
  learningSwitches,
  memoryBrain,
  memoryEvents,
  recentJournal,
} from '@/core/memory';
import { hostsStore, providersStore, settingsStore } from '@/stores';
import { switchConnections } from '../changeConnections';
import { AddMemoryForm } from './addMemoryForm';
import { JournalLine, journalDayLabel } from './journalLine';
import { MemoryCardSheet } from './memoryCardSheet';
import './memory.css';

/**
 * Used for the status text alone. Whether a card still fits is decided by addCard, and the
 * sentence for a refusal in addMemoryForm.tsx names 60 too, so the numbers have to change
 * together.
 */
const maxCards = 60;
/**
 * How many journal lines show before the listener asks for all.
 */
const firstLines = 30;

/** What the hosts learned about the listener, and what happened on their radio lately. */
export function Memory() {
  const { cards, journal, refresh } = useMemories();
  const page = useRef<HTMLDivElement>(null);
  // The selector names the lines and forms that come and go as cards are edited or deleted. The
  // page itself has tabIndex -1, so that code can give it the focus although Tab doesn't stop
  // there.
  useKeptFocus(page, '.qn-memory-line, .qn-memory-form');
  const [forgetting, setForgetting] = useState(false);
  // The 0 covers an empty or unread list, for which Math.max would otherwise give -Infinity. It
  // also keeps the "Updated" badge away.
  const latest = Math.max(0, ...(cards ?? []).map(({ updatedAt }) => updatedAt));
  // Lists that haven't been read count as empty, so the button stays disabled until at least one
  // card or journal line is known.
  const isEmpty = !cards?.length && !journal?.length;
  const forget = async () => {
    const done = await runAction(forgetEverything);
    // After a failure the sheet stays open, and the listener can try again or close it.
    if (!done) return;
    setForgetting(false);
    refresh();
    toast.success('Your hosts forgot everything.');
  };
  return (
    <div className="qn-memory" ref={page} tabIndex={-1}>
      <p className="qn-memory__intro">
        Your hosts remember a few things about you, so they can pick up where you left off. You can
        see, change and delete all of it here. What you write in About me always comes first, and
        your hosts never change it.
      </p>
      <LearningCard />
      <CardsCard cards={cards} onChanged={refresh} />
      <RecentlyCard journal={journal} onChanged={refresh} />
      <div className="qn-memory__end">
        <Button
          variant="danger"
          icon="trash"
          disabled={isEmpty}
          onClick={() => setForgetting(true)}
        >
          Forget everything
        </Button>
        {latest > 0 && <Badge>Updated {timeAgo(latest)}</Badge>}
      </div>
      <ConfirmSheet
        open={forgetting}
        onClose={() => setForgetting(false)}
        title="Forget everything?"
        description="Your hosts forget every card and the last 14 days, on all your signed-in devices. About me stays as it is."
        confirmLabel="Forget everything"
        danger
        onConfirm={forget}
      />
    </div>
  );
}

/** What is on screen stays until the next reading has come. */
function useMemories() {
  // Undefined means not read yet and shows as "Loading..."; an empty list means that there is
  // nothing.
  const [cards, setCards] = useState<readonly MemoryCard[]>();
  const [journal, setJournal] = useState<readonly JournalEntry[]>();
  // The two readings are independent: when one fails, the other still arrives, and the failed one
  // leaves its last list on screen. The empty dependency list keeps this function the same between
  // renders, so the effect below doesn't subscribe again each time.
  const refresh = useCallback(() => {
    const failed = (error: unknown) => console.warn('[tembrel] memory page', error);
    allCards().then(setCards, failed);
    recentJournal().then(setJournal, failed);
  }, []);
  useEffect(() => {
    refresh();
    // Covers changes that don't start on this page, such as a card the hosts learn while it is
    // open. Either event reads both lists again.
    const stops = [memoryEvents.on('change', refresh), memoryEvents.on('journal', refresh)];
    return () => {
      for (const stop of stops) stop();
    };
  }, [refresh]);
  return { cards, journal, refresh };
}

function LearningCard() {
  const learning = learningSwitches(settingsStore(({ settings }) => settings));
  // A failure counts as having no AI, so the page then shows the hint about the built-in script.
  const brain = useAsync(() => memoryBrain().catch(() => undefined), []);
  // Where no host has an AI, that is known before the answer, which would move what lies below.
  const hosts = hostsStore((state) => state.hosts);
  // Also true when there are no hosts. It decides about the hint only while memoryBrain is still
  // being asked; after that its answer does.
  const isScripted = providersStore(
    ({ brains }) => !hosts.some((host) => hostHasBrain(host, brains)),
  );
  // Spreads the stored memory settings first, so that changing one switch leaves the other as it
  // was.
  const change = (part: Partial<typeof learning>) =>
    switchConnections(({ memory }) => ({ memory: { ...memory, ...part } }));
  // One of the two is enough for the badge to say "On".
  const on = learning.fromWords || learning.fromListening;
  return (
    <AccountCard
      icon="ear"
      title="How your hosts learn"
      status={
        brain.data
          ? 'From what you say and how you listen'
          : 'From "remember that..." and how you listen'
      }
      badge={on ? { label: 'On', tone: 'ok', dot: true } : { label: 'Off' }}
    >
      <Toggle
        label="Learn from what I say"
        description='Call-ins and messages from your AI app. Saying "remember that..." or "forget that..." always works.'
        checked={learning.fromWords}
        onChange={(fromWords) => change({ fromWords })}
      />
      <Toggle
        label="Learn from how I listen"
        description="Songs you like, skip or ask for, and when you listen. A pattern needs at least 3 times over 2 days."
        checked={learning.fromListening}
        onChange={(fromListening) => change({ fromListening })}
      />
      {(brain.loading ? isScripted : !brain.data) && (
        <AccountHint>
          Your hosts use the built-in script right now, so they learn only from "remember that..."
          and from how you listen. Pick an AI brain for a host to let them learn more.
        </AccountHint>
      )}
      <AccountHint icon="shield-check">
        Your hosts only learn from your own words and what you do in the app, never from your email,
        calendar, notes or the news. They never keep passwords, codes or numbers.
      </AccountHint>
    </AccountCard>
  );
}

interface CardsCardProps {
  cards: readonly MemoryCard[] | undefined;
  onChanged(): void;
}

/**
 * Pinned cards go first, newest first within each group. With only `a` pinned the difference is 0
 * - 1 = -1, which puts `a` in front; when both are pinned or neither is, it is 0 and updatedAt
 * decides.
 */
const pinnedFirst = (a: MemoryCard, b: MemoryCard) =>
  Number(b.pinned ?? false) - Number(a.pinned ?? false) || b.updatedAt - a.updatedAt;

function CardsCard({ cards, onChanged }: CardsCardProps) {
  const [adding, setAdding] = useState(false);
  // Counts the stored cards, not the lines shown: a card the hosts forgot while it is being edited
  // still has its form but is no longer counted.
  const count = cards?.length ?? 0;
  // As they were when the listener began to write: a card that the hosts change or forget
  // meanwhile would take the form along.
  const [edited, setEdited] = useState<readonly MemoryCard[]>([]);
  // A kept copy takes the place of the stored card with the same id, so no card appears twice.
  // Because the copy also keeps its old kind, the card stays in its section; moving to another
  // would mount it anew and lose the draft. The order here doesn't matter, as each section sorts
  // its own.
  const shown = [
    ...edited,
    ...(cards ?? []).filter(({ id }) => !edited.some((card) => card.id === id)),
  ];
  return (
    <AccountCard
      icon="brain"
      title="Memory cards"
      status={count ? `${count} of ${maxCards} cards, shared by all your hosts` : 'Nothing yet'}
      badge={count ? { label: String(count) } : undefined}
    >
      {adding ? (
        <AddMemoryForm
          onDone={() => {
            // Runs after adding and after Cancel alike. The extra reading after Cancel changes
            // nothing.
            setAdding(false);
            onChanged();
          }}
        />
      ) : (
        <AccountActions>
          <Button size="sm" icon="plus" onClick={() => setAdding(true)}>
            Add your own
          </Button>
        </AccountActions>
      )}
      {cardKinds.map((kind) => {
        // `filter` makes a new array, so sorting in place doesn't touch the state.
        const own = shown.filter((card) => card.kind === kind).sort(pinnedFirst);
        // The comparison gives false for a kind without cards, which React leaves out; a bare
        // length would be drawn as 0.
        return (
          own.length > 0 && (
            <section key={kind} className="qn-memory__group">
              <h4>{cardKindLabels[kind]}</h4>
              {own.map((card) => (
                <MemoryCardSheet
                  key={card.id}
                  c={card}
                  onEditing={(on) =>
                    setEdited((others) => [
                      ...others.filter(({ id }) => id !== card.id),
                      ...(on ? [card] : []),
                    ])
                  }
                  onChanged={onChanged}
                />
              ))}
            </section>
          )
        );
      })}
      {!count && (
        <p className="qn-memory__empty">
          {cards
            ? 'Call in and tell your hosts something, or say "remember that..." and it shows up here.'
            : 'Loading...'}
        </p>
      )}
    </AccountCard>
  );
}

interface RecentlyCardProps {
  journal: readonly JournalEntry[] | undefined;
  onChanged(): void;
}

function RecentlyCard({ journal, onChanged }: RecentlyCardProps) {
  const [all, setAll] = useState(false);
  // Stays undefined while the journal is being read. With 45 lines the first 30 show, and the
  // button offers "Show all 45".
  const shown = all ? journal : journal?.slice(0, firstLines);
  // A Set keeps the order in which days first appear, so the headings follow the order of the
  // journal. Only shown lines count: a day that lies wholly beyond the first 30 has no heading
  // yet, and one at the cut shows just part of its lines.
  const days = new Set(shown?.map(({ day }) => day));
  return (
    <AccountCard
      icon="history"
      title="Recently"
      status="The last 14 days on your radio, on this device. Older lines go away by themselves."
    >
      {[...days].map((day) => (
        <section key={day} className="qn-memory__group">
          <h4>{journalDayLabel(day, Date.now())}</h4>
          {shown
            ?.filter((entry) => entry.day === day)
            .map((entry) => (
              <JournalLine key={entry.id} r={entry} onChanged={onChanged} />
            ))}
        </section>
      ))}
      {journal && shown && journal.length > shown.length && (
        <Button size="sm" variant="ghost" onClick={() => setAll(true)}>
          Show all {journal.length}
        </Button>
      )}
      {!shown?.length && (
        <p className="qn-memory__empty">
          {journal
            ? 'Nothing yet. What you say on call-ins, songs you like or skip and when you listen show up here.'
            : 'Loading...'}
        </p>
      )}
    </AccountCard>
  );
}
