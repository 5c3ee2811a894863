/*
 * Draws the page around a service's browser, chosen by the `kind` in the route. The query decides
 * between the service's front and a detail such as an album, and with it the back target, the
 * eyebrow and the title. Moving between them sets the scroll position and the focus anew, as the
 * page itself may stay mounted.
 */
import { Suspense, useEffect, useLayoutEffect } from 'react';
import {
  IconButton,
  type LazyScreen,
  lazyScreen,
  NotFound,
  navigate,
  Page,
  rescueFocus,
  type ScreenProps,
  useWindowTitle,
} from '@/components';
import { isServiceKind, type ServiceKind, serviceKinds } from './kinds';
import { ServiceListSkeleton, ServiceTile } from './parts';
import './serviceBrowse.css';

export interface ServiceBrowserProps {
  query: ScreenProps['query'];
}

/**
 * The Record type demands an entry for each service kind, so a new kind without a browser fails to
 * compile. The text names the export to take from the module.
 */
const browsers: Record<ServiceKind, LazyScreen<ServiceBrowserProps>> = {
  subsonic: lazyScreen(() => import('./subsonic/subsonicBrowser'), 'SubsonicBrowser'),
  radio: lazyScreen(() => import('./radio/radioBrowser'), 'RadioBrowser'),
  youtube: lazyScreen(() => import('./youtube/youTubeBrowser'), 'YouTubeBrowser'),
  spotify: lazyScreen(() => import('./spotify/spotifyBrowser'), 'SpotifyBrowser'),
};

/** What a connected service has, to play from and to bring into the library. */
export function ServiceBrowse({ params, query }: ScreenProps) {
  const { kind } = params;
  // The first one present wins, and its value also tells the effects below that another thing is
  // shown.
  const detail = query.playlist || query.album || query.artist;
  const isDetail = Boolean(detail);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another thing begins at its top
  useLayoutEffect(() => {
    // The content scrolls in this element and not in the window. As a layout effect it runs before
    // the browser paints.
    document.getElementById('main')?.scrollTo(0, 0);
  }, [detail]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the row that was pressed has gone
  useEffect(rescueFocus, [kind, detail]);
  // This hook has to come before the early return, since React needs the same hooks on every draw;
  // so it deals with an unknown kind itself.
  useWindowTitle(isServiceKind(kind) ? serviceKinds[kind].name : 'Not found');
  if (!isServiceKind(kind)) return <NotFound />;
  const { name } = serviceKinds[kind];
  const { screen: Browser } = browsers[kind];
  // A detail goes back to its service, the front goes back to the settings. A detail has no title
  // here because its own header brings the heading.
  return (
    <Page
      back={isDetail ? `/services/${kind}` : '/settings/music-services'}
      eyebrow={isDetail ? name : 'Music services'}
      title={
        isDetail ? undefined : (
          <span className="qn-service-title">
            <ServiceTile kind={kind} size={36} />
            {name}
          </span>
        )
      }
      actions={
        <IconButton
          icon="settings"
          variant="solid"
          label="Music services settings"
          onClick={() => navigate('/settings/music-services')}
        />
      }
    >
      <div className="qn-service-browse">
        <Suspense fallback={<ServiceListSkeleton />}>
          <Browser query={query} />
        </Suspense>
      </div>
    </Page>
  );
}
