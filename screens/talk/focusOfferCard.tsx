/*
 * Shows the hosts' offer to play only some music from the whole library, with its outcome once
 * there is one. A press goes through reply to answerChatOffer, and the outcome is drawn from the
 * offer's own answer, not from what was pressed. The local busy state only covers the time in
 * between.
 */
import { useState } from 'react';
import { runAction } from '@/components';
import type { ChatOffer } from '@/core/calls';
import { answerChatOffer } from '@/stores';
import { Outcome, QuestionCard } from '../listening/list/questionCard';

/** The hosts offer to play only some music, which the station itself doesn't have. */
export function FocusOfferCard({ offer: { id, what, answer } }: { offer: ChatOffer }) {
  const [busy, setBusy] = useState<'yes' | 'no'>();
  const reply = async (yes: boolean) => {
    // Keeps which answer was pressed, so the card can tell the two apart while it waits.
    setBusy(yes ? 'yes' : 'no');
    await runAction(() => answerChatOffer(id, yes));
    // Cleared whatever came of the action. If the offer still has no answer, the card is an open
    // question again.
    setBusy(undefined);
  };
  return (
    <QuestionCard
      label="Your hosts offer your whole library"
      id={id}
      icon="library"
      eyebrow={answer ? 'You asked your hosts' : 'Should I go ahead?'}
      summary={`Play only ${what}, from your whole library`}
      seenBy="you"
      seenByText="Only on this device, until you ask for everything again"
      waiting={answer ? undefined : 'Not on this station'}
      busy={busy}
      onAnswer={(yes) => void reply(yes)}
    >
      {answer === 'yes' && (
        <Outcome tone="ok">Playing only {what} from your whole library.</Outcome>
      )}
      {answer === 'no' && <Outcome>Okay, nothing changed.</Outcome>}
      {answer === 'gone' && (
        <Outcome>This offer ended, so nothing changed. Ask your hosts again any time.</Outcome>
      )}
    </QuestionCard>
  );
}
