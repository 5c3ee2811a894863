/*
 * Draws the wide layout's navigation: the main entries, the listener's stations and a link to the
 * account. The frame passes in which entry is active, while the station and account links read the
 * stores themselves. A station can be open, tuned in or live, and these three are worked out
 * separately, so one station may be marked as open while another is on air.
 */
import {
  AccountAvatar,
  Badge,
  Icon,
  IconButton,
  Link,
  LogoMark,
  navigate,
  routeStore,
  StationArt,
} from '@/components';
import type { Station } from '@/core/db';
import { countNoun } from '@/core/text';
import { profileStore, radioStore, sessionStore, stationsStore, useCurrentStation } from '@/stores';
import { type NavKey, navEntries } from '../routes';
import './sidebar.css';

/** The navigation of wide screens. */
export function Sidebar({ active }: { active?: NavKey }) {
  const stations = stationsStore((state) => state.stations);
  const current = useCurrentStation();
  return (
    <nav className="qn-sidebar" aria-label="Main">
      <Link to="/" className="qn-sidebar__logo" aria-label="Tembrel home">
        <LogoMark size={30} />
      </Link>
      {navEntries.map(({ key, label, path, icon }) => (
        <Link
          key={key}
          to={path}
          className="qn-sidebar__item"
          aria-current={key === active ? 'page' : undefined}
        >
          <Icon name={icon} size={20} strokeWidth={key === active ? 2.3 : 1.9} />
          {label}
        </Link>
      ))}
      <div className="qn-sidebar__head">
        <h2>Your stations</h2>
        <IconButton
          icon="plus"
          label="New station"
          size="sm"
          onClick={() => navigate('/stations/new')}
        />
      </div>
      <div className="qn-sidebar__stations">
        {stations.map((station) => (
          <StationLink key={station.id} station={station} tuned={station.id === current?.id} />
        ))}
      </div>
      <AccountLink />
    </nav>
  );
}

function StationLink({ station, tuned }: { station: Station; tuned: boolean }) {
  const { id, name, color, frequency, hostIds } = station;
  const path = `/stations/${id}`;
  // Only the exact path counts: `/stations/7` marks station 7, but a longer path below it does
  // not.
  const open = routeStore((route) => route.path === path);
  // Needs both the radio on air and this station's id. The Live badge then replaces the whole
  // small line, so "Tuned in" is read only while the station is not live.
  const live = radioStore(({ onAir, stationId }) => onAir && stationId === id);
  return (
    <Link to={path} className="qn-sidebar__station" aria-current={open ? 'page' : undefined}>
      <StationArt color={color} frequency={frequency} size={40} />
      <span className="qn-sidebar__text">
        <b>{name}</b>
        {live ? (
          <Badge tone="accent" dot="live">
            Live
          </Badge>
        ) : (
          <small>
            {frequency} FM · {countNoun(hostIds.length, 'host')}
            {tuned && ' · Tuned in'}
          </small>
        )}
      </span>
    </Link>
  );
}

function AccountLink() {
  const profile = profileStore((state) => state.profile);
  const user = sessionStore((state) => state.session?.user);
  const sync = sessionStore((state) => state.sync.status);
  // An empty string counts as missing here, so a cleared `callMe` falls through to the profile's
  // name, then the account's, then "You".
  const name = profile.callMe || profile.name || user?.name || 'You';
  // The order matters. Without a user the sync status is not looked at, and a sync that is offline
  // or failed goes before the email. Other statuses show the email, or "Synced" where there is
  // none.
  const about = !user
    ? 'Local only · Sign in to sync'
    : sync === 'offline'
      ? 'Offline · syncs later'
      : sync === 'error'
        ? 'Sync problem'
        : user.email || 'Synced';
  return (
    <Link to="/settings/account" className="qn-sidebar__station qn-sidebar__account">
      <AccountAvatar name={name} url={user?.avatarUrl} size={32} />
      <span className="qn-sidebar__text">
        <b>{name}</b>
        <small>{about}</small>
      </span>
    </Link>
  );
}
