/*
 * Starts what runs while this device is linked to the listener's others, and hands back one `stop`
 * for all of it. Requests from other devices reach `MusicServer` for songs and covers, or the
 * caller's `fetchRespond`. In the other direction, `RemoteSongs` reads over the same links, and
 * the bridges give its `read` to the players.
 */
import { setServingCount } from '@/core/music';
import { desktopBridge, logInShell } from '@/core/platform';
import { player, setDevicesLogger } from '@/core/player';
import type { ModelResponder } from './links/deviceLink';
import { DeviceLinks } from './links/deviceLinks';
import { DirectConnector } from './links/directConnector';
import { MusicServer } from './songs/musicServer';
import { RemoteSongs } from './songs/remoteSongs';
import { desktopSongBridge, nativeSongBridge } from './songs/songBridges';
import { serviceWorkerSongBridge } from './songs/workerBridge';
import type { DeviceAccount } from './types';

interface ServingOptions {
  account: DeviceAccount;
  sharing(): boolean;
  approved(deviceId: string): boolean;
  models(): boolean;
  fetchRespond: ModelResponder;
  onChange(): void;
}

/** All that runs between this device and the others while it is linked. */
export interface Serving {
  links: DeviceLinks;
  songs: RemoteSongs;
  stop(): void;
}

export function startServing(options: ServingOptions): Serving {
  const { account, sharing, approved } = options;
  const music = new MusicServer({
    sharing,
    approved,
    song: (id) => account.localSong(id),
    art: (id) => account.localArt(id),
    onActive(count) {
      account.setActiveStreams(count);
      setServingCount(count);
    },
  });
  // Where `RTCPeerConnection` is missing, `false` is spread, which adds no `direct` at all.
  const links = new DeviceLinks({
    hub: account.hub,
    sharing,
    approved,
    models: options.models,
    respond: music.respond,
    fetchRespond: options.fetchRespond,
    onChange: options.onChange,
    ...('RTCPeerConnection' in globalThis && { direct: (asked) => new DirectConnector(asked) }),
  });
  links.start();
  const songs = new RemoteSongs(links);
  songs.follow(player);
  setDevicesLogger(desktopBridge?.log && ((text) => void logInShell('warn', `devices: ${text}`)));
  const bridges = [desktopSongBridge, nativeSongBridge, serviceWorkerSongBridge].map((start) =>
    start(songs.read),
  );
  return {
    links,
    songs,
    // The bridges stop first, while the links they read over are still there. The counts are set
    // to zero last, whatever the music server reported before.
    stop() {
      // A bridge may have given nothing to stop.
      for (const stop of bridges) stop?.();
      links.stop();
      songs.stop();
      setDevicesLogger();
      setServingCount(0);
      account.setActiveStreams(0);
    },
  };
}
