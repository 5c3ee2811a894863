/*
 * Asks what to do with this device's records while the sync status is 'choice', and passes the
 * answer to `account.sync.chooseJoin`. The sheet opens from two stores: the session says whether
 * there is a question, and `joinQuestionStore` whether it was put aside.
 */
import { useState } from 'react';
import { Button, Hint, runAction, Sheet } from '@/components';
import type { JoinSummary } from '@/core/account';
import { account, joinQuestionStore, sessionStore } from '@/stores';
import { joinSummaryLines } from './joinSummaryLines';
import './joinQuestion.css';

type Choice = 'account' | 'add';

/** Whether the records of this device go into an account that has its own. */
export function JoinQuestion() {
  const join = sessionStore(({ sync }) => (sync.status === 'choice' ? sync.join : undefined));
  const hidden = joinQuestionStore((state) => state.hidden);
  // Holds the answer being carried out, not the one last given; undefined means that both buttons
  // are free.
  const [running, setRunning] = useState<Choice>();
  // Stays to be read while the sheet goes.
  const [shown, setShown] = useState<JoinSummary>();
  // Setting state while rendering is allowed only behind such a check: once `shown` is the same
  // object, the next render passes by.
  if (join && join !== shown) setShown(join);
  if (!shown) return null;

  const answer = async (choice: Choice) => {
    setRunning(choice);
    await runAction(() => account.sync.chooseJoin(choice));
    setRunning(undefined);
  };
  // While 'add' runs, its own button shows loading and 'account' is disabled, so a second,
  // different answer cannot start.
  const button = (choice: Choice) => ({
    loading: running === choice,
    disabled: running !== undefined && running !== choice,
    onClick: () => answer(choice),
  });
  return (
    <Sheet
      open={join !== undefined && !hidden}
      onClose={() => {
        // A running answer can't be dismissed. Otherwise closing only hides the question; the sync
        // status stays as it is.
        if (!running) joinQuestionStore.setState({ hidden: true });
      }}
      size="sm"
      title="Add the stations and hosts on this device to your account?"
      description="Your account already has its own. Nothing from this device has been added yet."
      footer={
        <>
          <Button variant="ghost" {...button('account')}>
            Keep only my account
          </Button>
          <Button variant="primary" data-autofocus {...button('add')}>
            Add them
          </Button>
        </>
      }
    >
      <div className="qn-join">
        <p>This device would add</p>
        <ul>
          {joinSummaryLines(shown).map((line) => (
            <li key={line}>{line}</li>
          ))}
        </ul>
        <Hint>
          Where your account has its own version of something, your account's version stays. Keep
          only my account removes these from this device instead.
        </Hint>
      </div>
    </Sheet>
  );
}
