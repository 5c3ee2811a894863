/*
 * Shows the music of one device, found by the id in the route. The screen joins the devices state,
 * the library's songs for that id and the last known name, so a device that is no longer listed
 * still has a page while its songs remain. Once neither source is loading, Music shows the songs
 * under tabs with a search, or NoSongs says why there are none. The chosen tab lives in the
 * address, the search text in Music's own state.
 */
import { useDeferredValue, useState } from 'react';
import {
  Button,
  EmptyState,
  Notice,
  navigate,
  Page,
  type ScreenProps,
  Skeleton,
  type TabItem,
  Tabs,
  TextField,
  useDesktopLayout,
  useNow,
} from '@/components';
import type { Track } from '@/core/db';
import type { DeviceRecord } from '@/core/devices';
import { libraryStore } from '@/core/music';
import { devicesStore, isDeviceOnline, knownDeviceName } from '@/core/server';
import { capitalized } from '@/core/text';
import { offlineText } from '@/stores';
import { useDevicesState } from '../../settings/devices/devicesState';
import {
  platformNames,
  platformServes,
  presenceText,
  songCountText,
} from '../../settings/devices/deviceTexts';
import { DeviceTile, Presence } from '../../settings/devices/deviceTile';
import { Albums, Artists } from '../collections';
import { DeviceSongs } from './deviceMusic';
import { useSongsOf } from './songsByDevice';
import '../library.css';
import './libraryDevice.css';

type Tab = 'songs' | 'albums' | 'artists';

/**
 * Also the list of valid tab values: a tab in the query that isn't found here falls back to songs,
 * so ?tab=genres opens Songs.
 */
const tabs: readonly TabItem<Tab>[] = [
  { value: 'songs', label: 'Songs', icon: 'music' },
  { value: 'albums', label: 'Albums', icon: 'album' },
  { value: 'artists', label: 'Artists', icon: 'user' },
];

/**
 * The step of the clock that the presence text is worked out against: 30 seconds.
 */
const clockMs = 30_000;

/** The songs of one of the listener's other devices. */
export function LibraryDevice({ params: { id = '' }, query }: ScreenProps) {
  const { phase, devices } = useDevicesState();
  const formerName = devicesStore((state) => knownDeviceName(state, id));
  const libraryReady = libraryStore(({ ready }) => ready);
  const songs = useSongsOf(id);
  const wide = useDesktopLayout();
  const now = useNow(clockMs);
  const device = devices.find((listed) => listed.id === id);
  // Of the device phases, loading alone holds the page back. When signed out, pending or after an
  // error, songs already in the library still show.
  const isLoading = phase === 'loading' || !libraryReady;
  // Absence needs the ready phase as proof, because in the other phases an empty device list says
  // nothing about this id. A single song in the library is enough to keep the page.
  if (phase === 'ready' && !isLoading && !device && !songs.length) return <NotHere />;

  // The listed name wins, then the remembered one, then a general phrase, so the title and the
  // notices below have something to say.
  const name = device?.name ?? formerName ?? 'This device';
  // A listed device answers with its own flag, and a missing flag means offline. An id that isn't
  // listed has no record to ask, so the server module is asked instead.
  const online = device ? (device.online ?? false) : isDeviceOnline(id);
  // Before the songs are read there are none to count; their line keeps its room.
  const count = libraryReady ? songCountText(songs.length) : '';
  return (
    <Page
      back="/library/devices"
      eyebrow={device ? platformNames[device.platform] : 'Your devices'}
      title={name}
      subtitle={
        device ? (
          <>
            <Presence online={online}>{presenceText(device, now)}</Presence>
            {count && ` · ${count}`}
          </>
        ) : (
          count || '\u00a0'
        )
      }
      actions={
        wide && device && <DeviceTile platform={device.platform} online={online} size="lg" />
      }
    >
      {!online && (device || songs.length > 0) && (
        <Notice role="status" icon="cloud-off" className="qn-device-away">
          <b>{offlineText({ name })}.</b> Its songs play again when Tembrel runs on it.
        </Notice>
      )}
      {isLoading && <Loading />}
      {!isLoading && songs.length > 0 && (
        <Music
          {...{ id, name, online, songs }}
          tab={tabs.find(({ value }) => value === query.tab)?.value ?? 'songs'}
        />
      )}
      {!isLoading && !songs.length && <NoSongs name={name} device={device} />}
    </Page>
  );
}

const Loading = () => (
  <div className="qn-library-loading" aria-busy="true">
    {[1, 2, 3, 4, 5, 6].map((row) => (
      <Skeleton key={row} height={52} radius={12} />
    ))}
  </div>
);

const NotHere = () => (
  <Page back="/library/devices" title="Your devices">
    <EmptyState
      icon="monitor-smartphone"
      title="This device is not in Your devices"
      description="It was removed, or it belongs to another account."
      actions={<Button onClick={() => navigate('/library/devices')}>Show your devices</Button>}
    />
  </Page>
);

/**
 * What Music receives and passes on whole to DeviceSongs, which adds the search text.
 */
export interface DeviceMusicProps {
  id: string;
  name: string;
  /**
   * False disables Play all and brings up the away notice; the songs stay listed.
   */
  online: boolean;
  songs: readonly Track[];
}

/**
 * Takes the tab from its parent and keeps no copy, so the address remains the one place that
 * decides which list is shown.
 */
function Music({ tab, ...device }: DeviceMusicProps & { tab: Tab }) {
  // Kept above the three lists, so they share one search text.
  const [text, setText] = useState('');
  // The list may follow a moment behind the typing.
  const search = useDeferredValue(text);
  const { id, name, songs } = device;
  // Songs is the default and stays out of the address: for id a1, albums opens
  // /library/devices/a1?tab=albums and songs opens /library/devices/a1. Replacing the history
  // entry lets Back leave the device instead of stepping through the tabs.
  const open = (chosen: Tab) =>
    navigate(`/library/devices/${id}${chosen === 'songs' ? '' : `?tab=${chosen}`}`, {
      replace: true,
    });
  return (
    <>
      <div className="qn-library-tools">
        <Tabs label={`${capitalized(name)} sections`} items={tabs} value={tab} onChange={open} />
        <TextField
          type="search"
          icon="search"
          placeholder={`Search ${name}`}
          aria-label={`Search ${name}`}
          value={text}
          onChange={setText}
        />
      </div>
      {tab === 'songs' && <DeviceSongs {...device} search={search} />}
      {tab === 'albums' && <Albums songs={songs} search={search} none="No albums" />}
      {tab === 'artists' && <Artists songs={songs} search={search} none="No artists" />}
    </>
  );
}

/**
 * Picks the reason for an empty list in order. An unlisted device, or one that serves, is taken to
 * have its song list still on the way. One that doesn't serve gets a hint to turn sharing on if
 * its platform can share, and otherwise the note that it only plays.
 */
function NoSongs({ name, device }: { name: string; device?: DeviceRecord }) {
  const title = capitalized(name);
  if (!device || device.serves)
    return (
      <EmptyState
        icon="music"
        title="No songs yet"
        description={`${title}'s songs show up here once its song list arrives.`}
      />
    );
  return platformServes(device.platform) ? (
    <EmptyState
      icon="music"
      title={`${title} is not sharing its music`}
      description={`Turn on Share music from this device in Tembrel on ${name}, in Settings, Your devices.`}
    />
  ) : (
    <EmptyState
      icon="music"
      title={`${title} only plays music`}
      description="Browsers play music from your devices but do not share their own."
    />
  );
}
