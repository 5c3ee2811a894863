/*
 * Draws the phone layout's navigation from the entries marked for phones. The settings tab shows
 * the listener's avatar in place of its icon, and each link replaces the current history entry.
 */
import { AccountAvatar, Icon, Link } from '@/components';
import { profileStore } from '@/stores';
import { type NavKey, navEntries } from '../routes';
import './tabBar.css';

const tabs = navEntries.filter(({ phone }) => phone);

/** The navigation of narrow screens. Tabs don't pile up behind the back button. */
export function TabBar({ active }: { active?: NavKey }) {
  const name = profileStore(({ profile }) => profile.callMe || profile.name || 'You');
  // The 'list' pages light up the home tab. Both `aria-current` and the stroke width compare with
  // this value, not with `active`.
  const marked = active === 'list' ? 'home' : active;
  return (
    <nav className="qn-tabbar" aria-label="Main">
      {tabs.map(({ key, label, path, icon }) => (
        <Link
          key={key}
          to={path}
          replace
          className="qn-tabbar__tab"
          aria-current={key === marked ? 'page' : undefined}
        >
          {key === 'settings' ? (
            <AccountAvatar name={name} size={24} />
          ) : (
            <Icon name={icon} size={22} strokeWidth={key === marked ? 2.3 : 1.8} />
          )}
          {label}
        </Link>
      ))}
    </nav>
  );
}
