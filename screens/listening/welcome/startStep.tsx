import { BareBackdrop, Button, Hint, LogoMark } from '@/components';
import { sessionStore, useOnlineEdition } from '@/stores';
import { AccountButton } from './slots';
import { StepHead } from './stepHead';

interface StartStepProps {
  onStart(): void;
  onSkip(): void;
}

export function StartStep({ onStart, onSkip }: StartStepProps) {
  const online = useOnlineEdition();
  const user = sessionStore(({ session }) => session?.user);
  return (
    <div className="qn-welcome__stage">
      <span className="qn-welcome__source">
        <BareBackdrop />
        <LogoMark size={52} />
      </span>
      <StepHead title="Your own radio station">
        Your music, with AI hosts who talk about the songs, your day and each other.
      </StepHead>
      <div className="qn-welcome__actions">
        <Button variant="primary" size="lg" iconRight="arrow-right" block onClick={onStart}>
          Get started
        </Button>
        <AccountButton />
        <Button variant="ghost" size="lg" block onClick={onSkip}>
          Skip setup
        </Button>
      </div>
      <Hint>
        {online && user
          ? `Signed in as ${user.email || user.name}`
          : 'Works offline. No account needed.'}
      </Hint>
    </div>
  );
}
