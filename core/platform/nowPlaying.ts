/*
 * Shows the current song in the phone's media notification and passes its buttons and the audio
 * focus events on to subscribers. `update` first waits for the cover and then sends only if no
 * newer `update` or `clear` came in between. One picture is remembered, so later updates with the
 * same cover can send its key without the image.
 */
import { createEmitter } from '@/core/flow';
import { hash53 } from '@/core/text';
import { base64Encode } from './base64';
import { isCrossOrigin } from './http';
import type { ArtworkFields, MediaEvent } from './phone';
import { audioPlugin, isNative } from './shell';

export interface NowPlayingSong {
  title: string;
  artist: string;
  album?: string;
  durationMs?: number;
  artworkUrl?: string;
}

export interface NowPlayingOptions {
  positionMs?: number;
  canPrev?: boolean;
  canNext?: boolean;
  /** False while another app plays the music. */
  ownAudio?: boolean;
}

export interface NowPlayingEvents {
  play: MediaEvent;
  pause: MediaEvent;
  next: MediaEvent;
  prev: MediaEvent;
  seek: MediaEvent;
  stop: MediaEvent;
  focus: Record<string, unknown>;
}

const maxSide = 512;
const quality = 0.85;

const events = createEmitter<NowPlayingEvents>();
let attached = false;
/** The picture the notification shows or is about to. */
let picture: { address: string; fields: Promise<ArtworkFields>; sent: boolean } | undefined;
let latestUpdate = 0;

/**
 * Both `update` and `on` come through here, so the listeners are in place whichever is called
 * first. The flag is set before the plug-in answers, which keeps a second call from attaching them
 * twice.
 */
function attach(): void {
  if (attached || !audioPlugin) return;
  attached = true;
  audioPlugin
    .addListener('media', (event) => events.emit(event.action as keyof NowPlayingEvents, event))
    .catch(() => {});
  audioPlugin.addListener('focus', (event) => events.emit('focus', event)).catch(() => {});
}

async function artworkFields(address: string): Promise<ArtworkFields> {
  const artworkKey = hash53(address);
  if (isCrossOrigin(address)) return { artworkKey, artworkUrl: address };
  try {
    return { artworkKey, artworkBase64: await smallPicture(address) };
  } catch {
    // The missing key tells `update` that the cover failed. It sends the song without one and
    // forgets the picture, so the next update tries again.
    return {};
  }
}

/** The notification can't load what only the page can see, so the page hands it the pixels. */
async function smallPicture(address: string): Promise<string> {
  const answer = await fetch(address);
  if (!answer.ok) throw new Error(`HTTP ${answer.status}`);
  const image = await createImageBitmap(await answer.blob());
  // Pictures shrink but never grow: 1024 by 512 gets scale 0.5 and becomes 512 by 256, while 300
  // by 300 keeps its size.
  const scale = Math.min(1, maxSide / Math.max(image.width, image.height));
  const canvas = document.createElement('canvas');
  // A very thin picture would round down to nothing: 2000 by 1 has scale 0.256, which makes its
  // height 0 without the lower bound of 1.
  canvas.width = Math.max(1, Math.round(image.width * scale));
  canvas.height = Math.max(1, Math.round(image.height * scale));
  canvas.getContext('2d')?.drawImage(image, 0, 0, canvas.width, canvas.height);
  image.close();
  const jpeg = await new Promise<Blob | null>((done) => canvas.toBlob(done, 'image/jpeg', quality));
  if (!jpeg) throw new Error('The picture could not be encoded');
  return base64Encode(new Uint8Array(await jpeg.arrayBuffer()));
}

export const nowPlayingNotification = {
  available: isNative,

  async update(
    song: NowPlayingSong,
    playing: boolean,
    options: NowPlayingOptions = {},
  ): Promise<void> {
    if (!audioPlugin) return;
    attach();
    const own = ++latestUpdate;
    const address = song.artworkUrl;
    // Stored before the wait, so updates for the same address share one load even while it is
    // still running.
    if (address && picture?.address !== address)
      picture = { address, fields: artworkFields(address), sent: false };
    const shown = address ? picture : undefined;
    const artwork = (await shown?.fields) ?? {};
    // A picture that took long must not bring an older song back.
    if (own !== latestUpdate) return;
    const { artworkKey } = artwork;
    const sending = audioPlugin.updateNowPlaying({
      title: song.title,
      artist: song.artist,
      ...(song.album && { album: song.album }),
      ...(song.durationMs && song.durationMs > 0 && { durationMs: song.durationMs }),
      ...(options.positionMs !== undefined && { positionMs: options.positionMs }),
      playing,
      canPrev: options.canPrev ?? true,
      canNext: options.canNext ?? true,
      ownAudio: options.ownAudio ?? true,
      ...(shown?.sent && artworkKey ? { artworkKey } : artwork),
    });
    // Marked as soon as the call is made, so an update that comes before the phone answers already
    // sends only the key.
    if (shown && artworkKey) shown.sent = true;
    else if (shown) picture = undefined;
    await sending;
  },

  async clear(): Promise<void> {
    picture = undefined;
    // An update still waiting for its cover sees the raised number and gives up, so it can't bring
    // the notification back.
    latestUpdate++;
    await audioPlugin?.clearNowPlaying().catch(() => {});
  },

  on<Name extends keyof NowPlayingEvents>(
    name: Name,
    handler: (event: NowPlayingEvents[Name]) => void,
  ): () => void {
    attach();
    return events.on(name, handler);
  },
};
