import { Suspense, useEffect, useId, useRef } from 'react';
import {
  focusPageHeading,
  Page,
  preloadWhenIdle,
  type ScreenProps,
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

  const page = found ?? (wide ? settingsPages[0] : undefined);
  if (!page) {
    return (
      <Page title="Settings" width="narrow">
        <SettingsNav />
      </Page>
    );
  }
  const { id, title, description } = page;
  const frame = wide
    ? { title: 'Settings' }
    : ({ title, subtitle: description, back: '/settings', width: 'narrow' } as const);
  // The page stands at the same place in both: who turns a tablet keeps what is typed in it.
  return (
    <Page {...frame}>
      <div className={wide ? 'qn-settings' : undefined}>
        {wide && <SettingsNav current={id} />}
        <section className="qn-settings__page" aria-labelledby={wide ? titleId : undefined}>
          {wide && (
            <header>
              <h2 id={titleId} data-page-heading>
                {title}
              </h2>
              <p>{description}</p>
            </header>
          )}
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
