import type { VideoLink } from '@/core/server';
import { plainAddress, webAddress } from './description';

/** The address of a meeting at each service; their other pages are ordinary links. */
const videoProviders: readonly [name: string, address: RegExp][] = [
  ['Google Meet', /^https?:\/\/meet\.google\.com\//i],
  ['Zoom', /^https?:\/\/(?:[\w-]+\.)*zoom\.(?:us|com)\/(?:j|my|w)\//i],
  [
    'Microsoft Teams',
    /^https?:\/\/teams\.(?:microsoft\.com\/(?:l\/meetup-join|meet)|live\.com\/meet)\//i,
  ],
  ['Webex', /^https?:\/\/(?:[\w-]+\.)*webex\.com\//i],
  ['Whereby', /^https?:\/\/(?:[\w-]+\.)*whereby\.com\//i],
  ['GoTo Meeting', /^https?:\/\/(?:(?:[\w-]+\.)*gotomeeting\.com|meet\.goto\.com)\//i],
  ['Jitsi', /^https?:\/\/meet\.jit\.si\//i],
  ['FaceTime', /^https?:\/\/facetime\.apple\.com\/join/i],
];

/** The first link to a video call in the texts, which are searched in the order given. */
export function findMeetingLink(...texts: (string | undefined)[]): VideoLink | undefined {
  for (const text of texts) {
    for (const [link] of text?.matchAll(webAddress) ?? []) {
      const provider = videoProviders.find(([, address]) => address.test(link))?.[0];
      if (provider) return { provider, url: plainAddress(link) };
    }
  }
  return undefined;
}
