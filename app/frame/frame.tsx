import { type ReactNode, Suspense, useEffect, useLayoutEffect, useRef, useState } from 'react';
import {
  goBack,
  type HashRoute,
  keepKeyboardPlace,
  PageSkeleton,
  rescueFocus,
  routeStore,
  Sheet,
  Toaster,
  useDesktopLayout,
  useWindowTitle,
} from '@/components';
import { needsSignIn, sessionStore } from '@/stores';
import { findRoute, homeRouteMatch, type RouteMatch } from '../routes';
import { useTheme } from '../theme';
import { ScreenGuard } from './screenGuard';
import { Sidebar } from './sidebar';
import {
  CallAndChatOverlays,
  DevicePrompts,
  JoinQuestion,
  MiniDock,
  PlayerBar,
  UpdateNotices,
} from './slots';
import { TabBar } from './tabBar';
import './frame.css';

interface ShownPage {
  match: RouteMatch;
  query: HashRoute['query'];
}

interface Shown {
  address: string;
  /** The page in the main region: the last one that was neither a sheet nor a bare screen. */
  base: ShownPage;
  /** The last sheet; it stays after it closed, for its way out. */
  sheet?: ShownPage;
}

const addressOf = ({ path, query }: HashRoute): string => `${path}?${new URLSearchParams(query)}`;

function show(route: HashRoute, before?: Shown): Shown {
  const page = { match: findRoute(route.path), query: route.query };
  const address = addressOf(route);
  const { presentation } = page.match.def;
  return {
    address,
    base: presentation ? (before?.base ?? { match: homeRouteMatch, query: {} }) : page,
    sheet: presentation === 'sheet' ? page : before?.sheet,
  };
}

/** The whole window: one page at a time, its sheet, and what stays while pages come and go. */
export function AppFrame() {
  useTheme();
  useEffect(keepKeyboardPlace, []);
  const route = routeStore();
  const wide = useDesktopLayout();
  const signInFirst = sessionStore(needsSignIn);
  const [shown, setShown] = useState(() => show(route));
  if (shown.address !== addressOf(route)) setShown(show(route, shown));

  const match = findRoute(route.path);
  const { presentation, title, namesWindow } = match.def;
  useWindowTitle(namesWindow ? undefined : title);
  if (signInFirst || presentation === 'bare') {
    const page = signInFirst ? { ...match, def: findRoute('/sign-in').def } : match;
    return (
      <>
        <Screen key={page.def.path} match={page} query={route.query} />
        <UpdateNotices />
        <JoinQuestion />
        <Toaster />
      </>
    );
  }

  const { base, sheet } = shown;
  const active = base.match.def.nav;
  return (
    <div className="qn-app" data-layout={wide ? 'desktop' : 'phone'}>
      {wide && <Sidebar active={active} />}
      <Main page={base} />
      {wide ? (
        <PlayerBar />
      ) : (
        <>
          <MiniDock />
          <TabBar active={active} />
        </>
      )}
      {sheet && (
        <Sheet
          open={presentation === 'sheet'}
          onClose={goBack}
          size="full"
          bare
          label={sheet.match.def.title}
        >
          <Screen match={sheet.match} query={sheet.query} />
        </Sheet>
      )}
      <CallAndChatOverlays />
      <UpdateNotices />
      <JoinQuestion />
      <DevicePrompts />
      <Toaster />
    </div>
  );
}

/** Another page, or the same page of another thing, starts afresh and at its top. */
function Main({ page: { match, query } }: { page: ShownPage }) {
  const region = useRef<HTMLElement>(null);
  const { def, params } = match;
  const address = def.path + JSON.stringify(params);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another address is another page
  useLayoutEffect(() => {
    region.current?.scrollTo(0, 0);
  }, [address]);
  return (
    <main id="main" className="qn-main" ref={region}>
      <Screen
        key={def.stays ? def.nav : address}
        match={match}
        query={query}
        loading={<PageSkeleton />}
      />
    </main>
  );
}

function Screen({ match, query, loading }: ShownPage & { loading?: ReactNode }) {
  const { screen: Content } = match.def;
  return (
    <ScreenGuard>
      <Suspense fallback={loading}>
        <Content params={match.params} query={query} />
        <Arrival />
      </Suspense>
    </ScreenGuard>
  );
}

let isFirstScreen = true;

/**
 * The link that led here has gone with its page. Scrolling by key and reading aloud go on in the new
 * one; only the first screen leaves the focus where the browser begins.
 */
function Arrival() {
  useEffect(() => {
    if (!isFirstScreen) rescueFocus();
    isFirstScreen = false;
  }, []);
  return null;
}
