/*
 * Lets the listener pick where Spotify plays: in this browser, through the Spotify app, or
 * automatically. SpotifyPlayOn loads the preferences and is the one place that writes them;
 * Devices only reports a choice upwards. Every change is saved first and then read back, so the
 * selects show what is stored.
 */
import { errorText, Hint, IconButton, Select, StatusLine, useAsync } from '@/components';
import {
  type SpotifyDevice,
  type SpotifyPrefs,
  setSpotifyPrefs,
  spotifyDevices,
  spotifyPrefs,
  spotifySdkSupported,
} from '@/core/services';

/**
 * Stands for "no device chosen" in the select. No device is found for it, so choosing it sends
 * deviceId and deviceName as undefined and thereby clears the earlier choice.
 */
const anyDevice = '';

/**
 * An active speaker called Kitchen becomes "Kitchen (Speaker, active)"; with no type and not
 * active, the name stands alone.
 */
const deviceLabel = ({ name, type, is_active }: SpotifyDevice) => {
  const facts = [type, is_active && 'active'].filter(Boolean).join(', ');
  return facts ? `${name} (${facts})` : name;
};

/** Which player Spotify's songs sound from. */
export function SpotifyPlayOn() {
  const playsHere = spotifySdkSupported();
  const { data: prefs, reload } = useAsync(spotifyPrefs, []);
  // Automatic is shown until the preferences have loaded.
  const mode = prefs?.mode ?? 'auto';
  const change = async (patch: Partial<SpotifyPrefs>) => {
    await setSpotifyPrefs(patch);
    // Must wait for the save, or it could read the old preferences back.
    reload();
  };
  // The device list needs loaded preferences, and shows only where a device matters: in connect
  // mode, or in any mode when this browser can't play.
  return (
    <>
      <Select
        label="Play Spotify on"
        value={mode}
        options={[
          {
            value: 'auto',
            label: playsHere
              ? 'Automatic (this browser, else my Spotify app)'
              : 'Automatic (my Spotify app)',
          },
          {
            value: 'browser',
            label: playsHere ? 'This browser' : 'This browser (not supported here)',
            disabled: !playsHere,
          },
          { value: 'connect', label: 'My Spotify app or speaker (Spotify Connect)' },
        ]}
        onChange={(mode) => void change({ mode })}
      />
      {prefs && (mode === 'connect' || !playsHere) && (
        <Devices prefs={prefs} onChoose={(device) => void change(device)} />
      )}
    </>
  );
}

interface DevicesProps {
  prefs: SpotifyPrefs;
  onChoose(device: Pick<SpotifyPrefs, 'deviceId' | 'deviceName'>): void;
}

function Devices({ prefs: { deviceId, deviceName }, onChoose }: DevicesProps) {
  // The empty default lets the lookups below run while loading and after a failure. That is why
  // the "No device is online" hint also checks loading and error: an empty list alone doesn't
  // prove that nothing is online.
  const { data: devices = [], error, loading, reload } = useAsync(() => spotifyDevices(), []);
  // The one chosen stays the choice while it is off.
  const isAway = deviceId && !devices.some(({ id }) => id === deviceId);
  return (
    <>
      <div className="qn-service-devices">
        <Select
          label="Device"
          value={deviceId ?? anyDevice}
          options={[
            { value: anyDevice, label: 'Whichever is active' },
            ...(isAway
              ? [{ value: deviceId, label: deviceName ?? 'Chosen device', hidden: true }]
              : []),
            ...devices.map((device) => ({ value: device.id, label: deviceLabel(device) })),
          ]}
          onChange={(id) => {
            // The name is stored beside the id so that the device can still be labelled when it is
            // missing from a later list.
            const device = devices.find((device) => device.id === id);
            onChoose({ deviceId: device?.id, deviceName: device?.name });
          }}
        />
        <IconButton icon="refresh" variant="solid" label="Refresh devices" onClick={reload} />
      </div>
      {error !== undefined && <StatusLine tone="error">{errorText(error)}</StatusLine>}
      {!loading && error === undefined && !devices.length && (
        <Hint>No device is online. Open Spotify on your phone or computer.</Hint>
      )}
    </>
  );
}
