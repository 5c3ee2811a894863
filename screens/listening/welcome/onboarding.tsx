/*
 * Leads through the first run: a start page, four questions and a closing page, all driven by one
 * step number. The answers gather in useChoices and are passed to whichever step is shown. Next
 * and Skip both just move on, and finish is the one place that saves, reached from the start
 * page's skip or from the last page.
 */
import { type ComponentType, useEffect, useState } from 'react';
import {
  BareBackdrop,
  Button,
  goBack,
  navigate,
  pushBackHandler,
  routeStore,
  type ScreenProps,
} from '@/components';
import { useCurrentStation, useOnlineEdition } from '@/stores';
import { useOneAction } from '../../settings/oneAction';
import { BrainStep } from './brainStep';
import { type StepProps, useChoices } from './choices';
import { DoneStep } from './doneStep';
import { HostsStep } from './hostsStep';
import { MusicStep } from './musicStep';
import { NameStep } from './nameStep';
import { saveChoices } from './saveChoices';
import { StartStep } from './startStep';
import './onboarding.css';

/** Between the start, which is step 0, and the last step. */
const questions: readonly ComponentType<StepProps>[] = [NameStep, HostsStep, MusicStep, BrainStep];
/**
 * Steps count from 1 because 0 is the start, so this is 2 and lastStep is 5. Both follow from the
 * list when a question is added or moved.
 */
const hostsStep = questions.indexOf(HostsStep) + 1;
const lastStep = questions.length + 1;

/**
 * Brings the query into 0 to lastStep: '2.7' gives 2, '9' gives 5, and a missing or unreadable
 * value gives 0, since NaN falls through to it.
 */
const stepOf = (text: string | undefined): number =>
  Math.min(lastStep, Math.max(0, Math.trunc(Number(text)) || 0));

/** The first run. It writes nothing before its end. */
export function Onboarding({ query }: ScreenProps) {
  const [step, setStep] = useState(() => stepOf(query.step));
  const [choices, choose] = useChoices();
  const online = useOnlineEdition();
  const station = useCurrentStation();
  const run = useOneAction();
  // Undefined on the first and last steps, where the index is -1 or 4; the form and backdrop below
  // depend on that.
  const Question = questions[step - 1];

  useEffect(
    () =>
      pushBackHandler(() => {
        // The step is captured here, so the handler must be registered again whenever it changes.
        if (step > 0) setStep(step - 1);
        else if (routeStore.getState().depth > 0) goBack();
        else return false;
        return true;
      }),
    [step],
  );

  const finish = (route: string) =>
    void run(async () => {
      // Who hasn't come as far as the hosts has chosen nothing for the station.
      await saveChoices(choices, { online, station: step < hostsStep ? undefined : station });
      // Reached only once saving has succeeded; a rejected save leaves the listener on this page.
      navigate(route, { replace: true });
    });

  return (
    <main className="qn-welcome">
      {step > 0 && <Progress step={step} />}
      {step === 0 && <StartStep onStart={() => setStep(1)} onSkip={() => finish('/')} />}
      {Question && (
        <form
          key={step}
          className="qn-welcome__question"
          onSubmit={(event) => {
            // Keeps the browser from submitting the form and reloading the page, which would lose
            // the answers.
            event.preventDefault();
            setStep(step + 1);
          }}
        >
          <Question choices={choices} onChange={choose} />
          <div className="qn-welcome__nav">
            <Button variant="ghost" size="lg" icon="arrow-left" onClick={() => setStep(step - 1)}>
              Back
            </Button>
            <Button variant="ghost" size="lg" onClick={() => setStep(step + 1)}>
              Skip
            </Button>
            <Button type="submit" variant="primary" size="lg" iconRight="arrow-right">
              Next
            </Button>
          </div>
        </form>
      )}
      {Question && <BareBackdrop />}
      {step === lastStep && <DoneStep choices={choices} onFinish={finish} />}
    </main>
  );
}

/**
 * Read out as one image with a label, not as separate dots. At step 2, dots 1 and 2 of 5 are lit.
 */
function Progress({ step }: { step: number }) {
  return (
    <div className="qn-welcome__progress" role="img" aria-label={`Step ${step} of ${lastStep}`}>
      {Array.from({ length: lastStep }, (_, i) => i + 1).map((dot) => (
        <i key={dot} className="qn-welcome__dot" data-lit={dot <= step || undefined} />
      ))}
    </div>
  );
}
