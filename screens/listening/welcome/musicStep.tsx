/*
 * Asks where the listener's music comes from and hands the pick up through onChange. The platform
 * and the session's config decide which of the options are shown.
 */
import { shellPlatform } from '@/core/platform';
import { sessionStore } from '@/stores';
import type { MusicChoice, StepProps } from './choices';
import { type OnboardingOption, OnboardingOptions } from './onboardingOptions';
import { StepHead } from './stepHead';

export function MusicStep({ choices, onChange }: StepProps) {
  // Without a config this is undefined, and the server option stays out.
  const serverLibrary = sessionStore(({ config }) => config?.serverLibrary);
  // Conditions that fail leave false or undefined in the list, and the filter below removes them.
  // In a browser without a server library, two options remain: 'library' and 'services'.
  const options: (OnboardingOption<MusicChoice> | false | undefined)[] = [
    {
      value: 'library',
      icon: shellPlatform === 'web' ? 'laptop' : 'smartphone',
      title: 'Songs on this device',
      text: 'MP3, FLAC, M4A and more. They stay on this device.',
    },
    serverLibrary && {
      value: 'server',
      icon: 'server',
      title: 'Music on my Tembrel server',
      text: 'The library on the server you signed in to, streamed.',
    },
    {
      value: 'services',
      icon: 'plug',
      title: 'A music service',
      text: 'YouTube Music, Spotify, internet radio or your Navidrome / Subsonic server.',
    },
    shellPlatform === 'android' && {
      value: 'anyapp',
      icon: 'headphones',
      title: 'Any music app',
      text: 'Keep your usual app playing; the hosts talk between its songs.',
    },
  ];
  return (
    <>
      <StepHead title="Where is your music?">
        Pick where to start. You can mix sources on every station later.
      </StepHead>
      <OnboardingOptions
        label="Music source"
        options={options.filter((option) => !!option)}
        value={choices.music}
        onChange={(music) => onChange({ music })}
      />
    </>
  );
}
