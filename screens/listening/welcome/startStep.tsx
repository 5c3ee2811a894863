/*
 * Opens the setup with a way in, a way past it and, for some, a way to sign in. What it offers and
 * says depends on the edition and on whether someone is signed in.
 */
import { Button, Hint, navigate } from '@/components';
import { sessionStore, useOnlineEdition } from '@/stores';
import { Stage } from './stage';

interface StartStepProps {
  onStart(): void;
  onSkip(): void;
}

export function StartStep({ onStart, onSkip }: StartStepProps) {
  const online = useOnlineEdition();
  const user = sessionStore(({ session }) => session?.user);
  // Signing in is offered only outside the online edition and without a user. The hint names the
  // account only when both are there, by its email or, failing that, its name.
  return (
    <Stage
      title="Your own radio station"
      lead="Your music, with AI hosts who talk about the songs, your day and each other."
    >
      <div className="qn-welcome__actions">
        <Button variant="primary" size="lg" iconRight="arrow-right" block onClick={onStart}>
          Get started
        </Button>
        {!user && !online && (
          <Button size="lg" block onClick={() => navigate('/sign-in?then=welcome')}>
            I have an account
          </Button>
        )}
        <Button variant="ghost" size="lg" block onClick={onSkip}>
          Skip setup
        </Button>
      </div>
      <Hint>
        {online && user
          ? `Signed in as ${user.email || user.name}`
          : 'Works offline. No account needed.'}
      </Hint>
    </Stage>
  );
}
