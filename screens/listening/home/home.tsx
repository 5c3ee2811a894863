/*
 * Holds Home back behind a skeleton until what it draws is there, then lays out the banners, the
 * tuned station and the sections below. Home waits for the stores and HomePage for word on the
 * fallback banner. The station's hosts are looked up once here and passed to both banners and
 * sections, so that these speak of the same people.
 */
import { Suspense, useRef } from 'react';
import { Page, PageSkeleton, useSteadyBelow } from '@/components';
import type { Host } from '@/core/db';
import { timeGreeting } from '@/core/text';
import {
  hostsByIds,
  hostsStore,
  profileStore,
  providersStore,
  settingsStore,
  stationsStore,
  useCurrentStation,
} from '@/stores';
import { FallbackBanner, useFallbackBannerKnown } from '../../settings/fallbackBanner';
import { UsageBanner } from '../../settings/usage/usageBanner';
import { HomeSections } from './homeSections';
import { ModelReachBanner } from './modelReachBanner';
import { ServerUpdateNotice } from './serverUpdateNotice';
import { StationHero } from './stationHero';
import './home.css';

/** The face of the radio. It comes in one piece, so that nothing moves under the pointer. */
export function Home() {
  // Each selector call is a hook, so the list runs all of them before it looks at the answers. A
  // chain of && would stop at the first false and change the order of hooks between renders.
  const ready = [
    profileStore((state) => state.ready),
    settingsStore((state) => state.ready),
    stationsStore((state) => state.ready),
    hostsStore((state) => state.ready),
    providersStore((state) => state.ready),
  ].every(Boolean);
  return ready ? <HomePage /> : <PageSkeleton />;
}

function HomePage() {
  const station = useCurrentStation();
  const hosts = hostsStore((state) => state.hosts);
  const name = profileStore(({ profile }) => profile.callMe || profile.name);
  const lineup = hostsByIds(hosts, station?.hostIds ?? []);
  // This is the last hook here, so leaving early skips none.
  if (!useFallbackBannerKnown()) return <PageSkeleton />;
  return (
    <Page
      eyebrow={new Date().toLocaleDateString(undefined, {
        weekday: 'long',
        month: 'long',
        day: 'numeric',
      })}
      title={name ? `${timeGreeting()}, ${name}` : timeGreeting()}
      tint={station?.color}
      className="qn-home-page"
    >
      <div className="qn-home">
        <Notices lineup={lineup} />
        {station && <StationHero station={station} />}
        <Suspense>
          <HomeSections station={station} lineup={lineup} />
        </Suspense>
      </div>
    </Page>
  );
}

/**
 * The box stays in the page even when no banner shows, because the ref that useSteadyBelow watches
 * needs an element.
 */
function Notices({ lineup }: { lineup: readonly Host[] }) {
  const notices = useRef<HTMLDivElement>(null);
  useSteadyBelow(notices);
  return (
    <div className="qn-home__notices" ref={notices}>
      <UsageBanner />
      <ServerUpdateNotice />
      <FallbackBanner hosts={lineup} />
      <ModelReachBanner hosts={lineup} />
    </div>
  );
}
