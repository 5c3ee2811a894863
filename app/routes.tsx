import {
  type IconName,
  type LazyScreen,
  lazyScreen,
  matchRoute,
  NotFound,
  type ScreenProps,
} from '@/components';

export type NavKey = 'home' | 'list' | 'stations' | 'library' | 'hosts' | 'settings';

export interface RouteDef extends LazyScreen<ScreenProps> {
  path: string;
  title: string;
  /** The navigation item that is marked while the route is shown. */
  nav?: NavKey;
  /** One screen for all its addresses: it stays, with the focus. */
  stays?: true;
  /** The screen names the window after what it shows. */
  namesWindow?: true;
  /** A page of the frame unless said otherwise. */
  presentation?: 'sheet' | 'bare';
}

export interface RouteMatch {
  def: RouteDef;
  params: Record<string, string>;
}

const settings = lazyScreen(() => import('./settings/settings'), 'Settings');

/** The first row that matches is shown. */
const routes: readonly RouteDef[] = [
  {
    path: '/',
    title: 'Home',
    nav: 'home',
    ...lazyScreen(() => import('@/screens/listening/home/home'), 'Home'),
  },
  {
    path: '/now-playing',
    title: 'Now Playing',
    presentation: 'sheet',
    ...lazyScreen(() => import('@/screens/listening/player/nowPlayingSheet'), 'NowPlaying'),
  },
  {
    path: '/stations',
    title: 'Stations',
    nav: 'stations',
    ...lazyScreen(() => import('@/screens/listening/stations'), 'Stations'),
  },
  {
    path: '/stations/:id',
    title: 'Station',
    nav: 'stations',
    ...lazyScreen(() => import('@/screens/listening/stationEditor/stationEditor'), 'StationEdit'),
  },
  {
    path: '/library',
    title: 'Library',
    nav: 'library',
    ...lazyScreen(() => import('@/screens/library/library'), 'Library'),
  },
  {
    path: '/library/playlists/:id',
    title: 'Playlist',
    nav: 'library',
    ...lazyScreen(() => import('@/screens/library/playlist/playlist'), 'Playlist'),
  },
  {
    path: '/library/albums/:id',
    title: 'Album',
    nav: 'library',
    ...lazyScreen(() => import('@/screens/library/album'), 'Album'),
  },
  {
    path: '/library/artists/:id',
    title: 'Artist',
    nav: 'library',
    ...lazyScreen(() => import('@/screens/library/artist'), 'Artist'),
  },
  {
    path: '/library/liked',
    title: 'Liked songs',
    nav: 'library',
    ...lazyScreen(() => import('@/screens/library/likedSongs'), 'LikedSongs'),
  },
  {
    path: '/library/search',
    title: 'Search',
    nav: 'library',
    ...lazyScreen(() => import('@/screens/library/search'), 'LibrarySearch'),
  },
  {
    path: '/library/devices',
    title: 'Your devices',
    nav: 'library',
    ...lazyScreen(() => import('@/screens/library/devices/libraryDevices'), 'LibraryDevices'),
  },
  {
    path: '/library/devices/:id',
    title: 'Your devices',
    nav: 'library',
    ...lazyScreen(() => import('@/screens/library/devices/libraryDevice'), 'LibraryDevice'),
  },
  {
    path: '/services/spotify/callback',
    title: 'Spotify',
    nav: 'settings',
    ...lazyScreen(() => import('@/screens/services/spotify/spotifyCallback'), 'SpotifyCallback'),
  },
  {
    path: '/services/:kind',
    title: 'Music services',
    nav: 'library',
    namesWindow: true,
    ...lazyScreen(() => import('@/screens/services/serviceBrowse'), 'ServiceBrowse'),
  },
  {
    path: '/list',
    title: 'Your list',
    nav: 'list',
    ...lazyScreen(() => import('@/screens/listening/list/yourList'), 'YourList'),
  },
  {
    path: '/on-air',
    title: 'On-air history',
    nav: 'home',
    ...lazyScreen(() => import('@/screens/listening/onAirHistory'), 'OnAirHistory'),
  },
  {
    path: '/hosts',
    title: 'Hosts',
    nav: 'hosts',
    ...lazyScreen(() => import('@/screens/listening/hosts'), 'Hosts'),
  },
  {
    path: '/hosts/:id',
    title: 'Host',
    nav: 'hosts',
    ...lazyScreen(() => import('@/screens/listening/hostEditor/hostEditor'), 'HostEdit'),
  },
  {
    path: '/settings',
    title: 'Settings',
    nav: 'settings',
    stays: true,
    namesWindow: true,
    ...settings,
  },
  {
    path: '/settings/:page',
    title: 'Settings',
    nav: 'settings',
    stays: true,
    namesWindow: true,
    ...settings,
  },
  {
    path: '/welcome',
    title: 'Welcome',
    presentation: 'bare',
    ...lazyScreen(() => import('@/screens/listening/welcome/onboarding'), 'Onboarding'),
  },
  {
    path: '/sign-in',
    title: 'Sign in',
    presentation: 'bare',
    ...lazyScreen(() => import('@/screens/listening/signIn/signIn'), 'SignIn'),
  },
  {
    path: '/dev/components',
    title: 'Components',
    ...lazyScreen(() => import('./dev/components'), 'DevComponents'),
  },
];

const fallbackRoute: RouteDef = { path: '*', title: 'Not found', screen: NotFound };

export function findRoute(path: string): RouteMatch {
  for (const def of routes) {
    const params = matchRoute(def.path, path);
    if (params) return { def, params };
  }
  return { def: fallbackRoute, params: {} };
}

export const homeRouteMatch: RouteMatch = findRoute('/');

export interface NavEntry {
  key: NavKey;
  label: string;
  path: string;
  icon: IconName;
  /** Whether the phone's tab bar shows it. */
  phone: boolean;
}

export const navEntries: readonly NavEntry[] = [
  { key: 'home', label: 'Home', path: '/', icon: 'home', phone: true },
  { key: 'list', label: 'Your list', path: '/list', icon: 'list-checks', phone: false },
  { key: 'stations', label: 'Stations', path: '/stations', icon: 'stations', phone: true },
  { key: 'library', label: 'Library', path: '/library', icon: 'library', phone: true },
  { key: 'hosts', label: 'Hosts', path: '/hosts', icon: 'hosts', phone: true },
  { key: 'settings', label: 'Settings', path: '/settings', icon: 'settings', phone: true },
];
