export interface DesktopSettings {
  checkUpdates?: boolean;
  updatesItself?: boolean;
  downloadUpdates?: boolean;
  chatgptPlan?: boolean;
  keychain?: { backend?: string; weak?: boolean };
  [name: string]: unknown;
}

export interface DesktopTray {
  trayAvailable?: boolean;
  keepInTray?: boolean;
  openAtLoginAvailable?: boolean;
  openAtLogin?: boolean;
  openAtLoginNeedsApproval?: boolean;
}

export interface DesktopUpdate {
  version: string;
  versionCode?: number;
  required?: boolean;
  /** How the shell installs it; without it the update is downloaded by hand. */
  install?: string;
  size?: number;
  sha256?: string;
  notes?: string[];
}

export interface DesktopInstall {
  phase:
    | 'idle'
    | 'downloading'
    | 'verifying'
    | 'ready'
    | 'restarting'
    | 'saved'
    | 'opened'
    | 'failed';
  version?: string;
  background?: boolean;
  received?: number;
  total?: number;
  retry?: boolean;
  method?: string;
  path?: string;
  code?: string;
  message?: string;
}

export interface DesktopFolder {
  id: string;
  path: string;
}

export interface DesktopFile {
  folder: string;
  /** The path inside the folder, with "/" between its parts. */
  rel: string;
  size: number;
  modifiedAt: number;
}

export interface DesktopMusic {
  folders(): Promise<DesktopFolder[]>;
  scan(): Promise<DesktopFile[]>;
  scanReport?(): Promise<{
    files: DesktopFile[];
    problems: { folder: string; rel?: string; file?: string }[];
    /** Files of a kind that the shell can't play. */
    unsupported?: { folder: string; ext: string; count: number }[];
  }>;
  addFolder(path?: string): Promise<DesktopFolder | undefined>;
  removeFolder(id: string): Promise<void>;
  relocateFolder?(id: string): Promise<DesktopFolder | undefined>;
  suggested(): Promise<string | undefined>;
}

export interface WindowState {
  visible: boolean;
  focused: boolean;
}

type Unsubscribe = () => void;

/** One range of another device's song, as a shell's player asks the page for it. */
export interface BridgeRequest {
  req: string;
  /** "<device id>/<song id>" */
  song: string;
  start: number;
  /** The last byte wanted; without it, to the song's end. */
  end?: number;
}

/** What follows: the first and the last byte of it, and the size of the whole song. */
export interface SongHead {
  total: number;
  start: number;
  end: number;
  mime: string;
}

/** The desktop's player asks for songs of other devices, and the page hands them over. */
export interface DesktopRemote {
  onRequest(handler: (request: BridgeRequest) => void): Unsubscribe;
  onConsumed(handler: (report: { req: string; bytes: number }) => void): Unsubscribe;
  onCancel(handler: (request: { req: string }) => void): Unsubscribe;
  head(req: string, head: SongHead): void | Promise<void>;
  chunk(req: string, bytes: Uint8Array): void | Promise<void>;
  end(req: string): void | Promise<void>;
  fail(req: string, code: string, message: string): void | Promise<void>;
}

/** The desktop shell as the page sees it: it stands on the window as `tembrelDesktop`. */
export interface DesktopBridge {
  platform: string;
  version: string;
  /** The local helper, which runs the requests a page can't. */
  helper: { url: string; token: string };
  defaultServer?: string;
  deviceName?(): Promise<string>;
  openExternal(url: string): void | Promise<void>;
  onDeepLink(handler: (link: string) => void): void;
  /** The links the app was started with. */
  launchLinks(): Promise<string[]>;
  windowState(): Promise<WindowState>;
  onWindowState(handler: (state: WindowState) => void): Unsubscribe;
  log?(level: 'info' | 'warn' | 'error', text: string): void | Promise<void>;
  music?: DesktopMusic;
  /** Serves songs of the listener's other devices. */
  remote?: DesktopRemote;
  settings(): Promise<DesktopSettings>;
  setSettings(patch: DesktopSettings): Promise<DesktopSettings>;
  onSettings(handler: (settings: DesktopSettings) => void): Unsubscribe;
  tray?: { get(): Promise<DesktopTray>; set(patch: DesktopTray): Promise<DesktopTray> };
  checkForUpdate(): Promise<{ checked: boolean; update?: DesktopUpdate; error?: string }>;
  update(): Promise<DesktopUpdate | undefined>;
  onUpdate(handler: (update?: DesktopUpdate) => void): Unsubscribe;
  installUpdate?(): Promise<DesktopInstall>;
  installState?(): Promise<DesktopInstall>;
  onInstallState?(handler: (state: DesktopInstall) => void): Unsubscribe;
  takeUpdated?(): Promise<string | undefined>;
  snoozeUpdate(): Promise<void>;
  openUpdate(): Promise<void>;
}
