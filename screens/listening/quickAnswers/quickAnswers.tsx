/*
 * Lists the quick cards and the undo banner, and lets both stay for a moment on their way out.
 * Store data is cut to a few open cards, passed through useLeavingItems and drawn in slots that
 * are inert while they leave. In the sheet variant an observer also notices when the section lies
 * below the view; the page then scrolls to it if nobody is using it, and a button offers the same
 * for as long as it stays below.
 */
import { type RefObject, useEffect, useRef, useState } from 'react';
import {
  Button,
  Icon,
  runAction,
  scrollBehavior,
  scrollRegion,
  TextButton,
  useDesktopLayout,
  useKeptFocus,
  useMediaQuery,
} from '@/components';
import { openQuickCards, type QuickUndo, quick } from '@/core/agent';
import { quickAnswersStore } from '@/stores';
import { whenText } from '../list/itemTexts';
import { lastInteractionAt } from './lastInteraction';
import { useLeavingItems } from './leavingItems';
import { QuickAnswerCard } from './quickAnswerCard';
import './quickAnswers.css';

/**
 * Passed to useLeavingItems as the time after which a departed slot is removed from the list.
 */
const cardLeaveMs = 340;
const bannerLeaveMs = 260;
/** Where less motion is wanted. */
const calmLeaveMs = 140;
/** Who is using the page doesn't want it to move. */
const idleMs = 4_000;

interface QuickAnswersProps {
  variant: 'hero' | 'sheet' | 'popover';
}

/** Cards for what the hosts speak of: one tap settles it. */
export function QuickAnswers({ variant }: QuickAnswersProps) {
  const { cards, undo } = quickAnswersStore();
  const [expanded, setExpanded] = useState(false);
  const wide = useDesktopLayout();
  const calm = useMediaQuery('(prefers-reduced-motion: reduce)');
  const section = useRef<HTMLElement>(null);
  useKeptFocus(section, '.qn-quick__slot');

  const open = openQuickCards({ cards });
  const most = variant !== 'popover' && wide ? 4 : 3;
  // The first open cards are folded and the last ones stay: with 6 open and room for 4, cards 1
  // and 2 fold. The set holds the objects themselves, so openQuickCards has to hand back the very
  // cards it was given for the filter below to find them.
  const folded = new Set(expanded ? [] : open.slice(0, Math.max(0, open.length - most)));
  // Answered cards are not in open, so they are never folded and take no place from open ones. A
  // card that becomes folded leaves the list in the same way as one that is gone from the store.
  const shown = useLeavingItems(
    cards.filter((card) => !folded.has(card)),
    ({ itemId }) => itemId,
    calm ? calmLeaveMs : cardLeaveMs,
  );
  // The end time is part of the key, so a second undo for the same item is a new banner and the
  // earlier one leaves beside it.
  const banners = useLeavingItems(
    undo ? [undo] : [],
    ({ itemId, until }) => `${itemId} ${until}`,
    calm ? calmLeaveMs : bannerLeaveMs,
  );
  // Slots that are leaving count too; otherwise the section would be hidden before the last one is
  // out.
  const isEmpty = shown.length + banners.length === 0;
  // Only slots that stay count here, so the observer stops as soon as the last one begins to
  // leave.
  const waiting = shown.filter(({ leaving }) => !leaving).length;
  const isBelow = useBelowView(section, variant === 'sheet' && waiting > 0);
  useEffect(() => {
    // Read once when isBelow changes, not watched: if the last interaction was 1 second ago
    // nothing scrolls, even when the page falls idle later, and the button is the way down.
    const isIdle = Date.now() - lastInteractionAt() >= idleMs;
    if (isBelow && isIdle) scrollTo(section.current);
  }, [isBelow]);

  return (
    <section
      className="qn-quick"
      aria-label="Quick answers"
      ref={section}
      tabIndex={-1}
      hidden={isEmpty}
    >
      {isBelow && open.length > 0 && (
        <Button
          className="qn-quick__below"
          variant="primary"
          size="sm"
          icon="chevron-down"
          onClick={() => scrollTo(section.current)}
        >
          {open.length} to answer
        </Button>
      )}
      {(folded.size > 0 || (expanded && open.length > most)) && (
        <TextButton aria-expanded={expanded} onClick={() => setExpanded(!expanded)}>
          {expanded ? 'Show fewer' : `+${folded.size} more`}
        </TextButton>
      )}
      {shown.map(({ key, item, leaving }) => (
        <div
          key={key}
          className="qn-quick__slot"
          data-leaving={leaving || undefined}
          inert={leaving}
        >
          <QuickAnswerCard card={item} />
        </div>
      ))}
      {banners.map(({ key, item, leaving }) => (
        <div
          key={key}
          className="qn-quick__slot"
          data-leaving={leaving || undefined}
          inert={leaving}
        >
          <UndoBanner undo={item} />
        </div>
      ))}
    </section>
  );
}

function UndoBanner({ undo: { label, what, snoozedUntil } }: { undo: QuickUndo }) {
  return (
    <div className="qn-quick__undo" role="status">
      <Icon name="check" size={16} />
      <span>
        <b>{snoozedUntil ? `Snoozed until ${whenText(snoozedUntil, Date.now())}` : label}</b>
        {' · '}
        {what}
      </span>
      <Button variant="ghost" size="sm" onClick={() => void runAction(() => quick.undo())}>
        Undo
      </Button>
    </div>
  );
}

/** Only the page it stands in moves: `scrollIntoView` would push the frame around it as well. */
function scrollTo(section: HTMLElement | null): void {
  const page = scrollRegion(section);
  if (!section || !page) return;
  const [card, view] = [section.getBoundingClientRect(), page.getBoundingClientRect()];
  // The smaller distance wins. In a view from 0 to 600, a section from 700 to 900 scrolls by 300
  // and ends at the lower edge; one from 700 to 1500 doesn't fit, so it scrolls by 700 and its top
  // is in view.
  const top = Math.min(card.bottom - view.bottom, card.top - view.top);
  page.scrollBy({ top, behavior: scrollBehavior() });
}

/** True once the element has been out of view, further down, for a moment. */
function useBelowView(element: RefObject<HTMLElement | null>, active: boolean): boolean {
  const [isBelow, setBelow] = useState(false);
  useEffect(() => {
    const target = element.current;
    if (!target || !active) return;
    let wait: ReturnType<typeof setTimeout> | undefined;
    const observer = new IntersectionObserver(
      ([entry]) => {
        // Each report cancels the wait before it, so a section that comes back into view within
        // 700 ms is never called below.
        clearTimeout(wait);
        const { intersectionRatio = 1, boundingClientRect, rootBounds } = entry ?? {};
        // Little of the element in view could also mean that it was scrolled past at the top; its
        // top edge lying under that of the root tells the two apart. Without an entry the ratio is
        // taken as 1, which is not below.
        const below =
          intersectionRatio < 0.35 && (boundingClientRect?.top ?? 0) > (rootBounds?.top ?? 0);
        if (below) wait = setTimeout(() => setBelow(true), 700);
        else setBelow(false);
      },
      { threshold: [0, 0.35] },
    );
    observer.observe(target);
    // Also runs when active turns false, so a stale true doesn't stay once there is nothing to
    // scroll to.
    return () => {
      observer.disconnect();
      clearTimeout(wait);
      setBelow(false);
    };
  }, [element, active]);
  return isBelow;
}
