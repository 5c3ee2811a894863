import { Suspense, useEffect, useId, useRef } from 'react';
import type { ScreenProps } from '@/components';
import {
  focusPageHeading,
  Page,
  preloadWhenIdle,
  SkeletonText,
  useDesktopLayout,
  useWindowTitle,
} from '@/components';
import { ScreenGuard } from '../frame/screenGuard';
import { SettingsNav } from './nav';
import { findSettingsPage, type SettingsPage, settingsPages } from './pages';
import './settings.css';

/** All settings: the list of pages beside the chosen one, or each on a screen of its own. */
export function Settings({ params }: ScreenProps) {
  const wide = useDesktopLayout();
  const titleId = useId();
  const found = findSettingsPage(params.page);
  useEffect(() => preloadWhenIdle(settingsPages), []);
  useWindowTitle(found?.title ?? 'Settings');
  useFocusOnPage(!wide, found?.id);

  if (!wide && found) {
    const { title, description } = found;
    return (
      <Page title={title} subtitle={description} back="/settings" width="narrow">
        <div className="qn-settings__page">
          <SettingsPane page={found} />
        </div>
      </Page>
    );
  }
  const page = found ?? settingsPages[0];
  if (!wide || !page) {
    return (
      <Page title="Settings" width="narrow">
        <SettingsNav />
      </Page>
    );
  }
  return (
    <Page title="Settings">
      <div className="qn-settings">
        <SettingsNav current={page.id} />
        <section className="qn-settings__page" aria-labelledby={titleId}>
          <header>
            <h2 id={titleId} data-page-heading>
              {page.title}
            </h2>
            <p>{page.description}</p>
          </header>
          <SettingsPane page={page} />
        </section>
      </div>
    </Page>
  );
}

function SettingsPane({ page: { id, screen: Content } }: { page: SettingsPage }) {
  return (
    <ScreenGuard key={id}>
      <Suspense fallback={<SkeletonText lines={4} />}>
        <Content />
      </Suspense>
    </ScreenGuard>
  );
}

/**
 * On a phone the chosen row goes with the list. The focus moves on to the new page's heading, and
 * back to the row from which the page was opened.
 */
function useFocusOnPage(alone: boolean, id: string | undefined): void {
  const former = useRef(id);
  useEffect(() => {
    const last = former.current;
    former.current = id;
    if (!alone || last === id || document.activeElement !== document.body) return;
    const row = document.querySelector<HTMLElement>(`.qn-settings-nav a[href$="/${last}"]`);
    if (row) row.focus();
    else focusPageHeading();
  }, [alone, id]);
}
