/*
 * Offers the quick cards as a chip with a count that opens them in a popover, and reads news of
 * them to screen readers. The chip appears only on air and away from the two routes that are taken
 * to show the cards themselves. While the popover is open, listeners on the document close it on a
 * press outside or on Escape. Announcer is rendered whether or not the chip is, so news is told on
 * those routes as well.
 */
import { useEffect, useId, useRef, useState } from 'react';
import { classNames, Icon, routeStore } from '@/components';
import { openQuickCards, type QuickState, quickCardButtons } from '@/core/agent';
import { countNoun } from '@/core/text';
import { quickAnswersStore, radioStore } from '@/stores';
import { QuickAnswers } from './quickAnswers';
import { announcement } from './texts';
import '../player/playerChip.css';
import './quickAnswersChip.css';

/** The way to the cards from pages that don't show them. */
export function QuickAnswersChip({ variant }: { variant: 'bar' | 'mini' }) {
  const state = quickAnswersStore();
  const onAir = radioStore((radio) => radio.onAir);
  const path = routeStore((route) => route.path);
  const [isOpen, setOpen] = useState(false);
  const place = useRef<HTMLDivElement>(null);
  const popover = useRef<HTMLDivElement>(null);
  const id = useId();

  const count = openQuickCards(state).length;
  const showsThem = path === '/' || path === '/now-playing';
  // Once open, the chip outlives the last open card: with that one answered the count is 0, but
  // the answered card or the undo keeps the popover there, and the chip reads Answered. A closed
  // chip with a count of 0 is not shown.
  const isShown =
    onAir && !showsThem && (count > 0 || (isOpen && (state.cards.length > 0 || !!state.undo)));
  // Without this, an open popover hidden by a change of route would be open again on the way back.
  // React redoes the render at once, and as isOpen is false by then, it doesn't loop.
  if (isOpen && !isShown) setOpen(false);

  useEffect(() => {
    if (!isOpen) return;
    // A manual popover isn't shown by being rendered; it has to be asked. The optional call skips
    // browsers that lack the method, where the element is a plain one.
    popover.current?.showPopover?.();
    const press = ({ target }: PointerEvent) => {
      // The chip's own button lies inside place, so a press on it is left to its click handler.
      // Closing here as well would let that click open the popover again.
      if (!place.current?.contains(target as Node)) setOpen(false);
    };
    const key = (event: KeyboardEvent) => {
      if (event.key !== 'Escape') return;
      event.stopPropagation();
      setOpen(false);
      // The chip is the first button inside place. Focus goes back to it because the focused
      // element may go away with the popover.
      place.current?.querySelector('button')?.focus();
    };
    document.addEventListener('pointerdown', press);
    // Listening in the capture phase gets Escape before handlers deeper in the page, and
    // stopPropagation then keeps it from them, so one press closes just the popover.
    document.addEventListener('keydown', key, true);
    return () => {
      document.removeEventListener('pointerdown', press);
      document.removeEventListener('keydown', key, true);
    };
  }, [isOpen]);

  return (
    <>
      <Announcer />
      {isShown && (
        <div className="qn-quick-chip" ref={place}>
          <button
            type="button"
            className={classNames('qn-player-chip', `qn-player-chip--${variant}`)}
            aria-label={`${countNoun(count, 'quick answer')} for your hosts. ${isOpen ? 'Close' : 'Open'} them`}
            aria-expanded={isOpen}
            aria-controls={isOpen ? id : undefined}
            onClick={() => setOpen(!isOpen)}
          >
            <i className="qn-quick-chip__dot" />
            <Icon name="list-checks" size={16} />
            <span className="qn-player-chip__text">
              {count || ''}
              <span className="qn-quick-chip__unit">{count ? ' to answer' : 'Answered'}</span>
            </span>
          </button>
          {isOpen && (
            <div
              ref={popover}
              id={id}
              popover="manual"
              role="dialog"
              aria-label="Quick answers"
              className={`qn-quick-chip__popover qn-quick-chip__popover--${variant}`}
            >
              <QuickAnswers variant="popover" />
            </div>
          )}
        </div>
      )}
    </>
  );
}

/** Tells of new cards and of what can be undone, for who doesn't see them. */
function Announcer() {
  const state = quickAnswersStore();
  const told = useRef<QuickState>({ cards: [] });
  const [text, setText] = useState('');
  useEffect(() => {
    const news = announcement(state, told.current, ({ set }) =>
      quickCardButtons[set].map(([, label]) => label),
    );
    // What was told is remembered after the comparison, so the next state is measured against this
    // one. It starts with no cards, so cards that are open at mount are announced.
    told.current = state;
    if (news) setText(news);
  }, [state]);
  return (
    <span className="qn-unseen" aria-live="polite" aria-atomic="true">
      {text}
    </span>
  );
}
