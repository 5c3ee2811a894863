import type { SongHead } from './desktop';

/** What a plug-in's `addListener` resolves to. */
export interface ListenerHandle {
  remove(): Promise<void>;
}

/** A plug-in that announces events, each with its own payload. */
interface Announces<Events> {
  addListener<E extends keyof Events & string>(
    event: E,
    handler: (payload: Events[E]) => void,
  ): Promise<ListenerHandle>;
}

export interface AppPlugin
  extends Announces<{
    appUrlOpen: { url: string };
    appStateChange: { isActive: boolean };
    resume: unknown;
    backButton: unknown;
  }> {
  getLaunchUrl(): Promise<{ url: string } | undefined>;
  /** `build` is the installed build number as text. */
  getInfo(): Promise<{ build: string; version?: string; name?: string }>;
  minimizeApp(): Promise<void>;
}

export interface BrowserPlugin {
  open(options: {
    url: string;
    toolbarColor?: string;
    presentationStyle?: 'fullscreen' | 'popover';
  }): Promise<void>;
  close(): Promise<void>;
}

export interface HttpPlugin {
  request(options: {
    url: string;
    method: string;
    headers: Record<string, string>;
    data?: string;
    /** The answer's bytes come as base64, unless it is an error or JSON. */
    responseType: 'arraybuffer';
    connectTimeout?: number;
    readTimeout?: number;
  }): Promise<{
    status: number;
    headers?: Record<string, string | undefined>;
    data?: unknown;
    url?: string;
  }>;
}

export interface PhoneVoice {
  voiceURI: string;
  name: string;
  lang: string;
  localService: boolean;
}

export interface TextToSpeechPlugin {
  getSupportedVoices(): Promise<{ voices: PhoneVoice[] }>;
  /** Resolves when the text was spoken. */
  speak(options: {
    text: string;
    lang: string;
    rate: number;
    pitch: number;
    volume: number;
    /** A position in the list of voices, or -1 for the language's own voice. */
    voice: number;
    category: 'playback';
    /** 0 drops whatever was still queued. */
    queueStrategy: 0;
  }): Promise<void>;
  stop(): Promise<void>;
}

export type PermissionAnswer = 'granted' | 'denied' | 'prompt' | 'prompt-with-rationale';

export interface SpeechRecognitionPlugin
  extends Announces<{
    partialResults: { accumulatedText?: string; matches?: string[] };
    listeningState: {
      state: 'startingListening' | 'started' | 'stopped';
      status?: string;
      sessionId?: number;
    };
  }> {
  available(): Promise<{ available: boolean }>;
  checkPermissions(): Promise<{ speechRecognition: PermissionAnswer }>;
  requestPermissions(): Promise<{ speechRecognition: PermissionAnswer }>;
  start(options: {
    language?: string;
    maxResults?: number;
    partialResults?: boolean;
    popup?: boolean;
    addPunctuation?: boolean;
    muteRecognizerBeep?: boolean;
  }): Promise<{ matches?: string[] } | undefined>;
  stop(): Promise<void>;
  forceStop(): Promise<void>;
}

export interface StatusBarPlugin {
  /** "DARK" is light text for a dark page. */
  setStyle(options: { style: 'DARK' | 'LIGHT' }): Promise<void>;
}

export interface SplashScreenPlugin {
  hide(options: { fadeOutDuration: number }): Promise<void>;
}

/** Another app's song as the phone reports it. */
export interface RawAnyAppTrack {
  key?: string;
  packageName?: string;
  appName?: string;
  title?: string;
  artist?: string;
  album?: string;
  durationMs?: number;
  artworkUrl?: string;
  playing?: boolean;
  positionMs?: number;
  at?: number;
}

export interface AnyAppState {
  packageName: string;
  playing: boolean;
  positionMs: number;
  at: number;
}

export interface MediaEvent {
  action: string;
  positionMs?: number;
}

export interface DeviceStatus {
  notifications?: 'granted' | 'denied' | 'prompt';
  batteryUnrestricted?: boolean;
  release?: string;
  manufacturer?: string;
  model?: string;
  anyAppAccess?: boolean;
}

export interface ArtworkFields {
  artworkKey?: string;
  artworkUrl?: string;
  artworkBase64?: string;
}

export interface AudioPlugin
  extends Announces<{
    media: MediaEvent;
    focus: Record<string, unknown>;
    anyAppTrack: RawAnyAppTrack;
    anyAppState: AnyAppState;
  }> {
  duck(): Promise<{ result: string }>;
  releaseFocus(): Promise<void>;
  holdCallFocus(): Promise<{ result: string }>;
  releaseCallFocus(): Promise<void>;
  /** Resolves when the clip ended. */
  playClip(options: { base64: string; ext: string; volume: number }): Promise<void>;
  stopClip(): Promise<void>;
  updateNowPlaying(
    options: {
      title: string;
      artist: string;
      album?: string;
      durationMs?: number;
      positionMs?: number;
      playing: boolean;
      canPrev: boolean;
      canNext: boolean;
      ownAudio: boolean;
    } & ArtworkFields,
  ): Promise<void>;
  clearNowPlaying(): Promise<void>;
  anyAppStatus(): Promise<{ access: boolean }>;
  anyAppStart(): Promise<{ running: boolean }>;
  anyAppStop(): Promise<void>;
  anyAppNowPlaying(): Promise<RawAnyAppTrack | undefined>;
  anyAppControl(options: { action: string; positionMs?: number }): Promise<{ ok: boolean }>;
  deviceStatus(): Promise<DeviceStatus>;
  requestNotifications(): Promise<{ notifications: string }>;
  openSettings(options: { target: string }): Promise<void>;
  /** Puts the audio session back after speech recognition (iOS). */
  restoreSession(): Promise<void>;
}

export interface LoopbackPlugin extends Announces<{ callback: { url: string } }> {
  start(options: { port: number; done?: string }): Promise<{ port: number }>;
  stop(): Promise<void>;
}

export interface DeviceMusicSong {
  id: string;
  name: string;
  folder?: string;
  size?: number;
  mime?: string;
  modifiedAt?: number;
  durationMs?: number;
  title?: string;
  artist?: string;
  album?: string;
  albumArtist?: string;
  year?: number;
  trackNo?: number;
  discNo?: number;
  albumId?: string;
  kind?: string;
}

export interface DeviceMusicPlugin {
  /** `base`: the path of the page's own origin at which the shell serves songs by id. */
  status(): Promise<{ access: string; base: string }>;
  request(): Promise<{ access: string; base: string }>;
  scan(): Promise<{ songs: DeviceMusicSong[] }>;
  artwork(options: { id: string; albumId?: string }): Promise<{ data?: string } | undefined>;
  openSettings(): Promise<void>;
}

/** The native player has let go of the song when `ok` is false. */
type SongTaken = Promise<{ ok?: boolean } | undefined>;

/** The phone's player asks for songs of other devices, and the page hands them over. */
export interface RemotePlugin
  extends Announces<{
    request: { req: unknown; song: unknown; start?: unknown; end?: unknown };
    consumed: { req: unknown; bytes?: unknown };
    cancel: { req: unknown };
  }> {
  /** What the listener calls the phone. */
  deviceName?(): Promise<{ name: string }>;
  /** `base`: the path of the page's own origin at which the shell serves these songs. */
  status(): Promise<{ base: string }>;
  head(options: { req: string } & SongHead): SongTaken;
  /** `data` is base64. */
  chunk(options: { req: string; data: string }): SongTaken;
  end(options: { req: string }): Promise<void>;
  fail(options: { req: string; code: string; message: string }): Promise<void>;
}

export interface PhonePlugins {
  App: AppPlugin;
  Browser: BrowserPlugin;
  Http: HttpPlugin;
  TextToSpeech: TextToSpeechPlugin;
  SpeechRecognition: SpeechRecognitionPlugin;
  StatusBar: StatusBarPlugin;
  SplashScreen: SplashScreenPlugin;
  TembrelAudio: AudioPlugin;
  TembrelLoopback: LoopbackPlugin;
  TembrelDeviceMusic: DeviceMusicPlugin;
  TembrelRemote: RemotePlugin;
}

/**
 * The phone shell as the page sees it: it stands on the window as `tembrelPhone` before the app
 * loads. The native side and every stand-in for it fill this one interface.
 */
export interface PhoneShell {
  platform: 'ios' | 'android';
  /** Undefined where this phone lacks the plug-in. */
  plugin<N extends keyof PhonePlugins>(name: N): PhonePlugins[N] | undefined;
  /** A fetch outside the page's origin rules whose answer can be read as it arrives. */
  streamFetch?: typeof fetch;
}
