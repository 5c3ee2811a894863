import { type IconName, type LazyScreen, lazyScreen } from '@/components';
import { desktopPlatformName, isDesktop, isNative } from '@/core/platform';
import { serverUpdatesApply } from '@/core/server';
import type { SessionState } from '@/stores';

export const settingsGroups = ['You', 'Radio', 'App'] as const;

export interface SettingsPage extends LazyScreen<object> {
  /** The last part of its address. */
  id: string;
  title: string;
  description: string;
  icon: IconName;
  group: (typeof settingsGroups)[number];
  /** Whether the navigation lists it; always without one. Its address works either way. */
  visible?: (session: SessionState) => boolean;
}

const phonePage: SettingsPage = {
  id: 'device',
  title: 'This device',
  description: 'Background play, permissions, any music app',
  group: 'App',
  icon: 'smartphone',
  ...lazyScreen(() => import('@/screens/settings/device/device'), 'Device'),
};

const desktopPage: SettingsPage = {
  id: 'desktop',
  title: 'Desktop app',
  description: `ChatGPT plan, updates and Tembrel for ${desktopPlatformName()}`,
  group: 'App',
  icon: 'monitor',
  ...lazyScreen(() => import('@/screens/settings/desktop/desktop'), 'Desktop'),
};

/** In the order of the navigation; wide screens open with the first one. */
export const settingsPages: readonly SettingsPage[] = [
  {
    id: 'account',
    title: 'Account',
    description: 'Sign in, sync and your server',
    group: 'You',
    icon: 'user',
    ...lazyScreen(() => import('@/screens/settings/account/account'), 'Account'),
  },
  {
    id: 'devices',
    title: 'Your devices',
    description: 'Play the music on your other devices',
    group: 'You',
    icon: 'monitor-smartphone',
    ...lazyScreen(() => import('@/screens/settings/devices/devices'), 'Devices'),
  },
  {
    id: 'admin',
    title: 'Admin',
    description: 'Who uses this service, and what its AI costs',
    group: 'App',
    icon: 'shield-check',
    ...lazyScreen(() => import('@/screens/settings/admin'), 'Admin'),
    visible: ({ config, session }) => config?.edition === 'online' && session?.user.admin === true,
  },
  {
    id: 'about-me',
    title: 'About me',
    description: 'What your hosts know about you',
    group: 'You',
    icon: 'contact',
    ...lazyScreen(() => import('@/screens/settings/aboutMe/aboutMe'), 'AboutMe'),
  },
  {
    id: 'memory',
    title: 'What your hosts remember',
    description: 'What they learned about you, and what happened lately',
    group: 'You',
    icon: 'brain',
    ...lazyScreen(() => import('@/screens/settings/memory/memory'), 'Memory'),
  },
  {
    id: 'brains',
    title: 'Brains',
    description: 'AI models your hosts think with',
    group: 'Radio',
    icon: 'brain-circuit',
    ...lazyScreen(() => import('@/screens/settings/brains/brains'), 'Brains'),
  },
  {
    id: 'decisions',
    title: 'Decision models',
    description: 'Who should reply on air',
    group: 'Radio',
    icon: 'reply',
    ...lazyScreen(() => import('@/screens/settings/decisions/decisions'), 'Decisions'),
  },
  {
    id: 'voices',
    title: 'Voices',
    description: 'Speech engines and voices',
    group: 'Radio',
    icon: 'audio-lines',
    ...lazyScreen(() => import('@/screens/settings/voices/voices'), 'Voices'),
  },
  {
    id: 'speech',
    title: 'Speech to text',
    description: 'What hears you when you call the station',
    group: 'Radio',
    icon: 'mic',
    ...lazyScreen(() => import('@/screens/settings/speech/speech'), 'Speech'),
  },
  {
    id: 'music-services',
    title: 'Music services',
    description: 'Spotify, YouTube Music, your server, internet radio',
    group: 'Radio',
    icon: 'list-music',
    ...lazyScreen(() => import('@/screens/settings/musicServices/musicServices'), 'MusicServices'),
  },
  {
    id: 'connections',
    title: 'Connections',
    description: 'Calendar, email, weather, news and AI apps',
    group: 'Radio',
    icon: 'plug',
    ...lazyScreen(() => import('@/screens/settings/connections/connections'), 'Connections'),
  },
  {
    id: 'hosts-see',
    title: 'What your hosts can see',
    description: 'Your day as the hosts get it, source by source',
    group: 'Radio',
    icon: 'eye',
    ...lazyScreen(() => import('@/screens/settings/hostsSee/hostsSee'), 'HostsSee'),
  },
  {
    id: 'playback',
    title: 'Playback',
    description: 'Crossfade and keyboard shortcuts',
    group: 'App',
    icon: 'headphones',
    ...lazyScreen(() => import('@/screens/settings/playback'), 'Playback'),
  },
  {
    id: 'appearance',
    title: 'Appearance',
    description: 'Theme and display',
    group: 'App',
    icon: 'palette',
    ...lazyScreen(() => import('./appearance'), 'Appearance'),
  },
  {
    id: 'server',
    title: 'Server updates',
    description: 'New versions of the server you run',
    group: 'App',
    icon: 'server',
    ...lazyScreen(() => import('@/screens/settings/server/server'), 'Server'),
    visible: serverUpdatesApply,
  },
  {
    id: 'data',
    title: 'Data & storage',
    description: 'Backups, export and reset',
    group: 'App',
    icon: 'database',
    ...lazyScreen(() => import('@/screens/settings/data/data'), 'Data'),
  },
  ...(isNative ? [phonePage] : []),
  ...(isDesktop ? [desktopPage] : []),
];

export const findSettingsPage = (id: string | undefined): SettingsPage | undefined =>
  settingsPages.find((page) => page.id === id);
