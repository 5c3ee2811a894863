import { useLayoutEffect, useRef } from 'react';
import { AccountAvatar, Button, Icon, LegalLinks, Link, navigate } from '@/components';
import { appVersion, shellPlatform } from '@/core/platform';
import { UpdateCheckButton } from '@/screens/settings/updates/updateCheckButton';
import { profileStore, sessionStore } from '@/stores';
import { type SettingsPage, settingsGroups, settingsPages } from './pages';
import './nav.css';

export function SettingsNav({ current }: { current?: string }) {
  const session = sessionStore();
  const shown = settingsPages.filter((page) => page.visible?.(session) ?? true);
  const list = useRef<HTMLElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: a page more moves those below it
  useLayoutEffect(() => showCurrent(list.current), [current, shown.length]);
  return (
    <nav className="qn-settings-nav" aria-label="Settings" ref={list}>
      <AccountSummary />
      {settingsGroups.map((group) => (
        <section key={group}>
          <h2>{group}</h2>
          {shown
            .filter((page) => page.group === group)
            .map((page) => (
              <PageLink key={page.id} page={page} active={page.id === current} />
            ))}
        </section>
      ))}
      <footer>
        <LegalLinks />
        <p>Tembrel {appVersion}</p>
        {shellPlatform === 'android' && <UpdateCheckButton />}
      </footer>
    </nav>
  );
}

/** The list is longer than many windows, and scrolls by itself beside a page. */
function showCurrent(list: HTMLElement | null): void {
  const link = list?.querySelector('[aria-current]')?.getBoundingClientRect();
  if (!list || !link) return;
  const { top, bottom } = list.getBoundingClientRect();
  list.scrollTop += Math.max(0, link.bottom - bottom) + Math.min(0, link.top - top);
}

function PageLink({ page, active }: { page: SettingsPage; active: boolean }) {
  return (
    <Link
      to={`/settings/${page.id}`}
      className="qn-settings-nav__page"
      aria-current={active ? 'page' : undefined}
    >
      <Icon name={page.icon} />
      <b>{page.title}</b>
      <small>{page.description}</small>
      <Icon name="chevron-right" size={18} className="qn-settings-nav__chevron" />
    </Link>
  );
}

function AccountSummary() {
  const profileName = profileStore(({ profile }) => profile.name);
  const user = sessionStore((state) => state.session?.user);
  const sync = sessionStore((state) => state.sync.status);
  const name = profileName || user?.name || 'You';
  const label = user?.identities?.find((identity) => identity.label)?.label;
  const about = !user
    ? 'Local only'
    : sync === 'offline'
      ? 'Offline, changes sync later'
      : sync === 'error'
        ? 'Sync problem'
        : user.email || label || 'Signed in';
  return (
    <div className="qn-settings-nav__account">
      <AccountAvatar name={name} url={user?.avatarUrl} size={48} />
      <b>{name}</b>
      <small>{about}</small>
      {user ? (
        <Button size="sm" variant="ghost" onClick={() => navigate('/settings/account')}>
          Account
        </Button>
      ) : (
        <Button size="sm" variant="primary" onClick={() => navigate('/sign-in')}>
          Sign in
        </Button>
      )}
    </div>
  );
}
