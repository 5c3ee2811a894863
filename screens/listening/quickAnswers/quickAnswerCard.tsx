/*
 * Shows one quick card: its icon, its text and either the answer buttons or the answer given, with
 * a countdown while it is open and has a time to hide. While the pointer or the focus is on the
 * card it registers a hold with quick under the item's id, and gives it back on leaving or
 * unmounting. Answers go to quick as well; the card keeps no state of its own and changes when its
 * props do.
 */
import { type CSSProperties, type FocusEvent, useEffect, useId } from 'react';
import { Button, classNames, Icon, type IconName, runAction } from '@/components';
import { type QuickCard, quick, quickCardButtons, quickCardHideMs } from '@/core/agent';
import { closingAnswers, quickAnswerTexts, quickCardEyebrow } from './texts';
import './quickAnswerCard.css';

const kindIcons: Record<QuickCard['kind'], IconName> = {
  bill: 'wallet',
  invite: 'calendar',
  delivery: 'package',
  todo: 'circle-check',
  waiting: 'clock',
  deadline: 'flag',
  prepare: 'flag',
};
/**
 * Looked up before kindIcons: a bill in the reply set gets the mail icon, while a bill in a set
 * not named here gets the wallet.
 */
const setIcons: Partial<Record<QuickCard['set'], IconName>> = { ask: 'speech', reply: 'mail' };

export function QuickAnswerCard({ card }: { card: QuickCard }) {
  const { itemId, what, kind, set, speaking, answered, hideAt } = card;
  const id = useId();
  // Home stays behind Now Playing, so the same card may stand in two lists.
  const hold = (by: 'pointer' | 'focus', on: boolean) => quick.hold(itemId, `${id}${by}`, on);
  // A card that is removed while hovered or focused may get no leave or blur event, so both holds
  // are given back here. The ids match those in hold, and they have to, or the hold would outlast
  // the card.
  useEffect(
    () => () => {
      for (const by of ['pointer', 'focus']) quick.hold(itemId, `${id}${by}`, false);
    },
    [itemId, id],
  );
  const blur = ({ currentTarget, relatedTarget }: FocusEvent) => {
    // Blur bubbles in React, so moving from one button of the card to the next arrives here too.
    // The hold ends only when the focus goes outside the card, or nowhere, where relatedTarget is
    // null.
    if (!currentTarget.contains(relatedTarget)) hold('focus', false);
  };
  const isClosed = answered && closingAnswers.includes(answered.answer);
  return (
    <article
      className={classNames(
        'qn-quick-card',
        speaking && 'qn-quick-card--speaking',
        isClosed && 'qn-quick-card--closed',
      )}
      aria-labelledby={id}
      data-item={itemId}
      onPointerEnter={() => hold('pointer', true)}
      onPointerLeave={() => hold('pointer', false)}
      onFocus={() => hold('focus', true)}
      onBlur={blur}
    >
      <Icon name={setIcons[set] ?? kindIcons[kind] ?? kindIcons.todo} size={18} />
      <div className="qn-quick-card__text">
        <small>
          {speaking && <i className="qn-quick-card__live" />}
          {quickCardEyebrow(card)}
        </small>
        <p id={id}>{what}</p>
      </div>
      {answered ? (
        <p className="qn-quick-card__answer">
          <Icon name={isClosed ? 'check' : quickAnswerTexts[answered.answer].icon} size={16} />
          {quickAnswerTexts[answered.answer].text}
        </p>
      ) : (
        // biome-ignore lint/a11y/useSemanticElements: these are answers, no fields of a form
        <div className="qn-quick-card__buttons" role="group" aria-label={`Answer: ${what}`}>
          {quickCardButtons[set].map(([answer, label], index) => (
            <Button
              key={answer}
              variant={index ? 'secondary' : 'primary'}
              size="sm"
              icon={quickAnswerTexts[answer].icon}
              aria-label={`${label}: ${what}`}
              onClick={() => void runAction(() => quick.answer(itemId, answer))}
            >
              {label}
            </Button>
          ))}
        </div>
      )}
      {!answered && hideAt !== undefined && <Countdown key={hideAt} hideAt={hideAt} />}
    </article>
  );
}

/** Runs down to empty until the card hides. */
function Countdown({ hideAt }: { hideAt: number }) {
  // A hideAt that has passed counts as 0, not as a negative time.
  const left = Math.max(0, hideAt - Date.now());
  // The share is what is left of the full time, at most 1: with a quarter of quickCardHideMs to
  // go, --share is 0.25 and --left is that time in ms. The parent keys this by hideAt, so a new
  // end time mounts a new element.
  const style = { '--share': Math.min(1, left / quickCardHideMs), '--left': `${left}ms` };
  return <span className="qn-quick-card__countdown" style={style as CSSProperties} />;
}
