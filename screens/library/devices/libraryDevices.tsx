/*
 * Lists the devices that share music, with their presence and song counts, and the server's
 * library as a last entry when there is one. LibraryDevices narrows the state to approved devices
 * that pass sharingDevices and pairs each with a count. In the ready phase these pairs go to
 * Devices, which draws a DeviceCard for each; in other phases PhaseNotice shows placeholders or a
 * message. The totals in the header come from the same pairs as the cards, so the two agree.
 */
import {
  Button,
  Card,
  EmptyState,
  Icon,
  IconButton,
  Link,
  navigate,
  Page,
  Skeleton,
  useNow,
} from '@/components';
import type { DeviceRecord, DevicesState } from '@/core/devices';
import { hasServerLibrary } from '@/core/music';
import { sessionStore } from '@/stores';
import { useDevicesState } from '../../settings/devices/devicesState';
import {
  platformNames,
  presenceText,
  sharingDevices,
  sharingText,
  songCountText,
  splitDevices,
} from '../../settings/devices/deviceTexts';
import { DeviceTile, Presence } from '../../settings/devices/deviceTile';
import { useSongsByDevice } from './songsByDevice';
import './libraryDevices.css';

/**
 * How often the clock behind the presence texts moves on: 30 seconds.
 */
const clockMs = 30_000;
const openSettings = () => navigate('/settings/devices');

/** The music on the listener's other devices. */
export function LibraryDevices() {
  const state = useDevicesState();
  const songs = useSongsByDevice();
  // A serving device is counted by its songs in the library, or by its catalog's own count while
  // it has no group there. With a catalog count of 120 and no group the card says 120; once 118
  // songs are in the library it says 118. A device that isn't serving gets undefined instead of 0,
  // so its card can say so in words.
  const devices = sharingDevices(splitDevices(state).approved).map((device) => ({
    device,
    // The list may still be on its way.
    songs: device.serves ? (songs.get(device.id)?.length ?? device.catalog?.count) : undefined,
  }));
  const online = devices.filter(({ device }) => device.online).length;
  // Unknown counts add nothing: 120, undefined and 30 make 150.
  const total = devices.reduce((sum, shared) => sum + (shared.songs ?? 0), 0);
  // Outside the ready phase the subtitle is a plain sentence, so no numbers appear from a list
  // that isn't settled.
  const isReady = state.phase === 'ready';
  return (
    <Page
      back="/library"
      title="Your devices"
      subtitle={
        isReady && devices.length
          ? `${online} of ${devices.length} online · ${songCountText(total)}`
          : 'Music on your other devices'
      }
      actions={
        <IconButton
          icon="settings"
          label="Manage your devices"
          variant="solid"
          onClick={openSettings}
        />
      }
    >
      {isReady ? <Devices devices={devices} /> : <PhaseNotice state={state} />}
    </Page>
  );
}

interface SharedDevice {
  device: DeviceRecord;
  /**
   * Missing when the device isn't serving, and also when it serves but neither the library nor its
   * catalog has a count. DeviceCard tells the two apart by serves.
   */
  songs?: number;
}

/**
 * The server's library is enough to show the list without a device. The empty state looks at
 * devices alone, so in that case both appear, one above the other.
 */
function Devices({ devices }: { devices: readonly SharedDevice[] }) {
  const serverLibrary = sessionStore(hasServerLibrary);
  // One clock for all the cards, so their presence texts are measured from the same moment.
  const now = useNow(clockMs);
  return (
    <>
      {(devices.length > 0 || serverLibrary) && (
        <ul className="qn-library-devices" aria-label="Your devices">
          {devices.map((shared) => (
            <li key={shared.device.id}>
              <DeviceCard {...shared} now={now} />
            </li>
          ))}
          {serverLibrary && (
            <li>
              <Card padding="flush">
                <Link to="/library?source=server" className="qn-library-device">
                  <DeviceTile platform="server" online size="lg" />
                  <span>
                    <b>This server's library, always on</b>
                    <span>The music folder of your Tembrel server</span>
                  </span>
                  <Icon name="chevron-right" size={18} />
                </Link>
              </Card>
            </li>
          )}
        </ul>
      )}
      {!devices.length && (
        <EmptyState
          icon="monitor-smartphone"
          title="No computer or phone connected yet"
          description="Sign in to the Tembrel app on your computer or Android phone with this account, connect it in Settings, Your devices, and turn on Share music from this device. Its music shows up here."
          actions={<Button onClick={openSettings}>Open Your devices</Button>}
        />
      )}
    </>
  );
}

/**
 * Tells an unknown count from zero: zero is still written as a count, while undefined falls back
 * to words about sharing.
 */
function DeviceCard({ device, songs, now }: SharedDevice & { now: number }) {
  const { id, name, platform, online = false, serves } = device;
  const presence = presenceText(device, now);
  const count = songs === undefined ? undefined : songCountText(songs);
  // The aria-label replaces the link's content for screen readers, so it has to repeat the name,
  // presence and count, and it adds the platform, which sighted users get from the tile. Without a
  // count the last part says whether the device is sharing.
  const label = [
    name,
    platformNames[platform],
    presence,
    count ?? (serves ? 'Sharing' : 'not sharing'),
  ];
  return (
    <Card padding="flush">
      <Link
        to={`/library/devices/${id}`}
        className="qn-library-device"
        aria-label={label.join(', ')}
      >
        <DeviceTile platform={platform} online={online} size="lg" />
        <span>
          <b>{name}</b>
          <Presence online={online}>{presence}</Presence>
          <span>{count ?? sharingText(device)}</span>
        </span>
        <Icon name="chevron-right" size={18} />
      </Link>
    </Card>
  );
}

/**
 * Stands in for the list in each phase but ready, which the caller handles itself. The messages
 * share one icon, and most share the button that leads to the settings.
 */
function PhaseNotice({ state: { phase, error } }: { state: DevicesState }) {
  // The const assertion keeps the icon a literal type; as a plain string it wouldn't fit the icon
  // property when spread.
  const notice = { icon: 'monitor-smartphone' } as const;
  const open = (
    <Button variant="primary" onClick={openSettings}>
      Open Your devices
    </Button>
  );
  switch (phase) {
    // Two placeholders stand in the same class as the real list, so the page keeps its layout
    // while the devices load.
    case 'loading':
      return (
        <div className="qn-library-devices" aria-busy="true">
          <Skeleton height={88} radius={16} />
          <Skeleton height={88} radius={16} />
        </div>
      );
    case 'signed-out':
      return (
        <EmptyState
          {...notice}
          title="Sign in to use Your devices"
          description="Computers and phones signed in to the same account can play each other's music."
          actions={
            <Button variant="primary" onClick={() => navigate('/sign-in')}>
              Sign in
            </Button>
          }
        />
      );
    // The one message without a button, since opening the settings wouldn't change the address or
    // the browser.
    case 'unsupported':
      return (
        <EmptyState
          {...notice}
          title="Your devices can't run here"
          description="It needs a secure (https) address and a browser that can make direct connections."
        />
      );
    case 'pending':
      return (
        <EmptyState
          {...notice}
          title="Waiting for approval"
          description="Approve this device on one of your devices, or use your recovery key."
          actions={open}
        />
      );
    // An empty error text falls back to the general sentence too, not just a missing one.
    case 'error':
      return (
        <EmptyState
          {...notice}
          title="Couldn't load your devices"
          description={error || 'Something went wrong while loading them.'}
          actions={open}
        />
      );
    // Takes the phases not named above, as an offer to set the feature up.
    default:
      return (
        <EmptyState
          {...notice}
          title="Play music from your other devices"
          description="Set up Your devices to play the music on your computer and phone here."
          actions={open}
        />
      );
  }
}
