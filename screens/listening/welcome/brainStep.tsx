/*
 * Asks which AI the hosts think with and, in the online edition, which voices they speak with. The
 * edition and the session's config decide which brains are on offer. Each pick goes up through
 * onChange as a change of one field, and the shown selection comes back down in choices, so the
 * step holds no state of its own.
 */
import { Notice } from '@/components';
import { sessionStore, useOnlineEdition } from '@/stores';
import type { BrainChoice, StepProps, VoicesChoice } from './choices';
import { type OnboardingOption, OnboardingOptions } from './onboardingOptions';
import { StepHead } from './stepHead';

export function BrainStep({ choices, onChange }: StepProps) {
  const online = useOnlineEdition();
  // Undefined while there is no config, which hides the ChatGPT option until one arrives.
  const chatgptPlan = sessionStore(({ config }) => config?.chatgptPlan);
  // Options that don't apply stand in the list as false or undefined, which keeps the order
  // readable in one place; the filter below drops them before they are drawn. Offline and without
  // a plan, three remain: local, cloud and later.
  const brains: (OnboardingOption<BrainChoice> | false | undefined)[] = [
    online && {
      value: 'included',
      icon: 'sparkles',
      title: 'Tembrel AI',
      text: 'Nothing to set up.',
    },
    {
      value: 'local',
      icon: 'hard-drive',
      title: 'A model on my network',
      text: 'Ollama, LM Studio, llama.cpp ... free and private.',
    },
    {
      value: 'cloud',
      icon: 'cloud',
      title: 'A cloud AI (your own key)',
      text: 'OpenAI, Claude, Grok, Gemini and more.',
    },
    chatgptPlan && {
      value: 'chatgpt',
      icon: 'message-circle',
      title: 'Your ChatGPT plan',
      text: 'ChatGPT Plus or Pro. Sign in with ChatGPT, no API key.',
    },
    {
      value: 'later',
      icon: 'clock',
      title: 'Set up later',
      text: 'Connect an AI any time in Settings.',
    },
  ];
  // The voices are asked for only online. Offline the choice keeps its default, 'device', and
  // saveChoices applies service voices only when online.
  return (
    <>
      {online ? (
        <StepHead title="How should your hosts think and sound?">
          You can change this per host any time.
        </StepHead>
      ) : (
        <StepHead title="How should your hosts think?">
          Pick the AI your hosts think with. You can change it per host any time.
        </StepHead>
      )}
      <OnboardingOptions
        label="Brain"
        options={brains.filter((option) => !!option)}
        value={choices.brain}
        onChange={(brain) => onChange({ brain })}
      />
      <Notice>
        Until an AI is connected, your hosts read short scripted lines (song, time, weather, your
        day) so the music never goes quiet. Connect one any time in Settings to bring them to life.
      </Notice>
      {online && (
        <>
          <h2 className="qn-welcome__subtitle">Voices</h2>
          <OnboardingOptions
            label="Voices"
            options={voices}
            value={choices.voices}
            onChange={(voices) => onChange({ voices })}
          />
        </>
      )}
    </>
  );
}

/**
 * Stands below the component that uses it, which works because it is read only at render, after
 * the module has been evaluated.
 */
const voices: OnboardingOption<VoicesChoice>[] = [
  {
    value: 'tembrel',
    icon: 'audio-lines',
    title: 'Tembrel Voices',
    text: '21 premium ElevenLabs voices for the lead host, plus 44 natural voices in 21 languages.',
  },
  {
    value: 'device',
    icon: 'speech',
    title: 'This device’s voice',
    text: 'Free, works offline.',
  },
  {
    value: 'own',
    icon: 'mic',
    title: 'My own voices',
    text: 'ElevenLabs, OpenAI or Kokoro on your computer.',
  },
];
