/*
 * Connects the core modules to each other and to the screens by filling their ports with functions
 * at startup. `wireRooms` itself only assigns and registers. The modules named in dynamic imports
 * load when one of these functions is first called, so the first call of each waits for its
 * module.
 */
import { setArtworkResolver } from '@/components';
import type { TurnTrial } from '@/core/agent';
import { brainsPorts } from '@/core/brains';
import type { Track } from '@/core/db';
import { devicesPorts } from '@/core/devices';
import { sleep } from '@/core/flow';
import { deviceSongUrl } from '@/core/folders';
import { headsupPorts } from '@/core/headsup';
import { memoryPorts } from '@/core/memory';
import { artworkUrl, musicPorts, songUrl } from '@/core/music';
import {
  DeviceOfflineError,
  deviceOfflineText,
  LazyAdapter,
  player,
  playerPorts,
} from '@/core/player';
import type { CallCommand } from '@/core/radio';
import type { DeskPacket } from '@/core/research';
import { bindVideoRules } from '@/screens/listening/video/videoRules';
import { isVideoWindowHidden, setNeedsScreen } from '@/screens/listening/video/videoWindow';
import { account } from '@/stores';

type SetKeyProvider = typeof import('@/core/account/sync/musicKey').setMusicKeyProvider;

/** The code for other devices comes after the first screen, and takes this one's place. */
async function remoteSongSoon(track: Track): Promise<string> {
  // Takes the object, not the function: `remote` is read again at each pass, which is how the loop
  // sees that another function has replaced this one.
  const { songUrls } = musicPorts;
  // Looks every 100 ms, at most 100 times, so for about ten seconds.
  for (let waited = 0; songUrls.remote === remoteSongSoon && waited < 10_000; waited += 100)
    await sleep(100);
  // The second test matters when the wait ran out: `remote` is then still this function, and
  // calling it would start the wait again without end.
  if (songUrls.remote && songUrls.remote !== remoteSongSoon) return songUrls.remote(track);
  throw new DeviceOfflineError(deviceOfflineText(track.ref));
}

/**
 * Repeated calls get the same module instance, so its state is shared by all the uses below.
 */
const onDemand = () => import('@/stores/onDemand');

/** Gives each room what it needs of the rooms above it. */
export function wireRooms(): void {
  setArtworkResolver(artworkUrl);
  Object.assign(playerPorts, {
    songUrl,
    artworkUrl,
    // For a track of another source the answer is undefined, and the Subsonic module is not
    // loaded.
    serviceProblem: async (track) =>
      track.source === 'subsonic'
        ? (await import('@/core/services/subsonic/song')).subsonicProblem()
        : undefined,
  } satisfies typeof playerPorts);

  player.registerAdapter(
    new LazyAdapter('youtube', async () =>
      (await import('@/screens/listening/video/youTube')).youTubeAdapter(),
    ),
  );
  bindVideoRules(player);
  memoryPorts.isVideoWindowHidden = isVideoWindowHidden;
  player.registerAdapter(
    new LazyAdapter('spotify', async () => {
      const { SpotifyAdapter } = await import('@/core/services/spotify/adapter');
      return new SpotifyAdapter();
    }),
  );

  // Waits for the journal as well as for the module, so a failure of either reaches the caller.
  musicPorts.journalLiked = async (track) => {
    await (await onDemand()).journalLiked(track);
  };

  devicesPorts.songsBack = async () => (await onDemand()).radio.refreshQueue();
  musicPorts.songUrls.device = deviceSongUrl;
  // Holds the place until the real function is assigned here; songs asked for before that wait
  // inside it.
  musicPorts.songUrls.remote = remoteSongSoon;
  musicPorts.songUrls.subsonic = async (track) =>
    (await import('@/core/services/subsonic/song')).subsonicSongUrl(track);

  brainsPorts.runLookup = async (...asked) => (await onDemand()).runLookup(...asked);
  headsupPorts.latestDossiers = async (keys) => (await onDemand()).latestDossiers(keys);

  // For a look inside from the browser's console.
  window.__tembrel = {
    ...window.__tembrel,
    youtubeNeedsScreen: setNeedsScreen,
    account: {
      sync: account.sync,
      // The provider is set before the change is announced, so the announcement cannot run while
      // the old one is still in place.
      setMusicKeyProvider: async (...given: Parameters<SetKeyProvider>) => {
        const musicKey = await import('@/core/account/sync/musicKey');
        musicKey.setMusicKeyProvider(...given);
        musicKey.musicKeyChanged();
      },
    },
    agent: {
      headsUpWatch: async () => (await onDemand()).headsUpWatch,
      listHeadsUps: async () => (await onDemand()).listHeadsUps(),
      researchDesk: async () => (await onDemand()).researchDesk,
      allDossiers: async () => (await onDemand()).allDossiers(),
      dossiersForPacket: async (packet: DeskPacket) => (await onDemand()).dossiersForPacket(packet),
      command: async (command: CallCommand) => (await onDemand()).handleCallCommand(command),
      inboxAnswers: async () => (await onDemand()).inboxAnswers(),
      turn: async (trial: TurnTrial) => (await onDemand()).tryTurn(trial),
    },
  };
}
