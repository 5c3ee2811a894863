import type {
  DesktopBridge,
  DesktopFile,
  DesktopFolder,
  DesktopMusic,
  DesktopSettings,
  DesktopTray,
  DesktopUpdate,
} from '@/core/platform';

export interface DesktopOptions {
  platform: 'win32' | 'darwin' | 'linux';
  helper: { url: string; token: string };
  defaultServer?: string;
  folders: DesktopFolder[];
  files: DesktopFile[];
  update?: DesktopUpdate;
  launchLinks: string[];
}

/**
 * The method is optional and returns a promise, so both layers are taken off to get the plain
 * report.
 */
type MusicReport = Awaited<ReturnType<NonNullable<DesktopMusic['scanReport']>>>;

/** What a test holds of the desktop: `window.benchDesktop`. */
export interface BenchDesktop {
  /** What the next look at the music folders finds. */
  music: MusicReport;
  /** Addresses that went to the outside browser. */
  opened: string[];
  /**
   * Lines as "level: text", oldest first.
   */
  log: string[];
  /**
   * Runs the handlers before it returns, in the order they were added; an event without handlers
   * does nothing.
   */
  emit(
    event: 'deepLink' | 'windowState' | 'settings' | 'update' | 'install',
    payload: unknown,
  ): void;
}

/**
 * A desktop shell's bridge on the window, with one state behind its calls.
 * Written without imports, since the browser gets this function as text.
 */
export function installDesktop(options: DesktopOptions): void {
  const handlers = new Map<string, Set<(payload: never) => void>>();
  const on =
    (event: string) =>
    (handler: (payload: never) => void): (() => void) => {
      // A set keeps a handler once: added twice it still runs once, and either returned function
      // removes it.
      const set = handlers.get(event) ?? new Set();
      handlers.set(event, set.add(handler));
      return () => void set.delete(handler);
    };
  const emit: BenchDesktop['emit'] = (event, payload) => {
    for (const handler of handlers.get(event) ?? []) handler(payload as never);
  };

  const opened: string[] = [];
  const log: string[] = [];
  // A copy of the list, so adding and removing folders leaves the options' array as it was.
  const folders = [...options.folders];
  // The bridge and benchDesktop hold this same object. A test must change its files or problems;
  // assigning another object to benchDesktop.music would not reach the bridge.
  const music: MusicReport = { files: options.files, problems: [] };
  let settings: DesktopSettings = { checkUpdates: true, downloadUpdates: true };
  let tray: DesktopTray = { trayAvailable: true, keepInTray: false, openAtLoginAvailable: true };
  let update = options.update;

  const bridge: DesktopBridge = {
    platform: options.platform,
    version: '0.1.26',
    helper: options.helper,
    defaultServer: options.defaultServer,
    deviceName: async () => 'Bench computer',
    openExternal: (url) => void opened.push(url),
    onDeepLink: on('deepLink'),
    launchLinks: async () => options.launchLinks,
    windowState: async () => ({ visible: true, focused: document.hasFocus() }),
    onWindowState: on('windowState'),
    log: (level, text) => void log.push(`${level}: ${text}`),
    music: {
      // A new array each time, so a list the app already holds does not grow or shrink later.
      folders: async () => [...folders],
      scan: async () => music.files,
      scanReport: async () => ({ ...music }),
      addFolder: async (path = '/music') => {
        const folder = { id: `folder-${folders.length + 1}`, path };
        folders.push(folder);
        return folder;
      },
      removeFolder: async (id) => {
        const at = folders.findIndex((folder) => folder.id === id);
        // An unknown id gives -1, which splice would take as the last folder, so it must be kept
        // out.
        if (at >= 0) folders.splice(at, 1);
      },
      relocateFolder: async (id) => {
        const folder = folders.find((folder) => folder.id === id);
        // "/music" becomes "/moved/music"; an unknown id changes nothing and returns undefined.
        if (folder) folder.path = `/moved${folder.path}`;
        return folder;
      },
      suggested: async () => '/home/ada/Music',
    },
    settings: async () => settings,
    setSettings: async (patch) => {
      settings = { ...settings, ...patch };
      // Handlers hear of the merged settings before the call resolves. The tray's set below sends
      // no event.
      emit('settings', settings);
      return settings;
    },
    onSettings: on('settings'),
    tray: {
      get: async () => tray,
      set: async (patch) => {
        tray = { ...tray, ...patch };
        return tray;
      },
    },
    checkForUpdate: async () => ({ checked: true, update }),
    update: async () => update,
    onUpdate: on('update'),
    // Only answers; no install event follows, so a test sends the progress itself with emit.
    installUpdate: async () => ({ phase: 'downloading', version: update?.version }),
    installState: async () => ({ phase: 'idle' }),
    onInstallState: on('install'),
    takeUpdated: async () => undefined,
    snoozeUpdate: async () => {
      // From here on update and checkForUpdate report no update.
      update = undefined;
    },
    openUpdate: async () => {},
  };
  const desktop: BenchDesktop = { music, opened, log, emit };
  Object.assign(window, { tembrelDesktop: bridge, benchDesktop: desktop });
}
