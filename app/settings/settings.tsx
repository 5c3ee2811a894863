import { Suspense, useEffect, useId } from 'react';
import type { ScreenProps } from '@/components';
import { Page, preloadWhenIdle, SkeletonText, useDesktopLayout } from '@/components';
import { SettingsNav } from './nav';
import { findSettingsPage, type SettingsPage, settingsPages } from './pages';
import './settings.css';

/** All settings: the list of pages beside the chosen one, or each on a screen of its own. */
export function Settings({ params }: ScreenProps) {
  const wide = useDesktopLayout();
  const titleId = useId();
  const found = findSettingsPage(params.page);
  useEffect(() => preloadWhenIdle(settingsPages), []);

  if (!wide && found) {
    const { title, description } = found;
    return (
      <Page title={title} subtitle={description} back="/settings" width="narrow">
        <SettingsPane page={found} />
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
            <h2 id={titleId}>{page.title}</h2>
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
    <Suspense key={id} fallback={<SkeletonText lines={4} />}>
      <Content />
    </Suspense>
  );
}
