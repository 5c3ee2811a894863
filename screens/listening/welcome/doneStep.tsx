/*
 * Closes the setup by greeting the listener and offering a button for each thing their choices
 * still need. The choices are looked up in the two tables below, which yield a label and a route.
 * Whichever button is pressed, its route goes to onFinish, which saves before it navigates.
 */
import { BareBackdrop, Button, Icon, Notice } from '@/components';
import { useCurrentStation, useOnlineEdition } from '@/stores';
import type { Choices } from './choices';
import { StepHead } from './stepHead';

interface DoneStepProps {
  choices: Choices;
  /** Writes the choices and goes there. */
  onFinish(route: string): void;
}

export function DoneStep({ choices, onFinish }: DoneStepProps) {
  const station = useCurrentStation()?.name ?? 'Your station';
  // Decides the whole page: the lead text, which button is primary and how the last button is
  // worded.
  const next = followUps(choices, useOnlineEdition());
  // A name of only spaces counts as none, so the title then leaves out the comma as well.
  const name = choices.name.trim();
  // One button is primary at a time: the first follow-up or, when there is none, the way home.
  return (
    <div className="qn-welcome__stage">
      <span className="qn-welcome__source qn-welcome__source--badge">
        <BareBackdrop />
        <Icon name="music" size={30} />
      </span>
      <StepHead title={name ? `You are on air, ${name}` : 'You are on air'}>
        {station} is ready.{' '}
        {next.length ? 'One more thing and the show starts.' : 'Press play on Home.'}
      </StepHead>
      {choices.brain === 'later' && (
        <Notice>
          Until an AI is connected, your hosts read short scripted lines. Connect one any time in
          Settings.
        </Notice>
      )}
      <div className="qn-welcome__actions">
        {next.map(({ label, route }, i) => (
          <Button
            key={label}
            variant={i === 0 ? 'primary' : 'secondary'}
            size="lg"
            block
            onClick={() => onFinish(route)}
          >
            {label}
          </Button>
        ))}
        <Button
          variant={next.length ? 'ghost' : 'primary'}
          size="lg"
          block
          onClick={() => onFinish('/')}
        >
          {next.length ? 'Later, take me home' : 'Start listening'}
        </Button>
      </div>
    </div>
  );
}

/**
 * The label is also the React key of its button, so no two in one list may be the same.
 */
interface FollowUp {
  label: string;
  route: string;
}

/**
 * A choice without an entry needs nothing more: 'server' and 'anyapp' add no button.
 */
const musicSteps: Partial<Record<Choices['music'], FollowUp>> = {
  library: { label: 'Add songs', route: '/library' },
  services: { label: 'Connect a music service', route: '/settings/music-services' },
};

/**
 * Only labels, since they all lead to the same settings page.
 */
const brainSteps: Partial<Record<Choices['brain'], string>> = {
  local: 'Connect your model',
  cloud: 'Add your AI key',
  chatgpt: 'Connect your ChatGPT plan',
};

/** What the choices still need before they play a part. */
function followUps({ music, brain, voices }: Choices, online: boolean): FollowUp[] {
  const forMusic = musicSteps[music];
  const forBrain = brainSteps[brain];
  // The order matters, as the first entry becomes the primary button. With 'services' and 'cloud'
  // the list is "Connect a music service", then "Add your AI key".
  return [
    ...(forMusic ? [forMusic] : []),
    ...(forBrain ? [{ label: forBrain, route: '/settings/brains' }] : []),
    ...(online && voices === 'own'
      ? [{ label: 'Connect your voices', route: '/settings/voices' }]
      : []),
  ];
}
