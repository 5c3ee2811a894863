/*
 * Keeps a copy of what the desktop shell reports, for screens to follow. startDesktopBridge
 * subscribes to changes and also asks for the present values, while the setters store what the
 * shell answers, not the patch they sent. Without a bridge the calls do nothing and the store
 * stays empty.
 */
import { createStore } from '@/core/flow';
import {
  type DesktopInstall,
  type DesktopSettings,
  type DesktopTray,
  type DesktopUpdate,
  desktopBridge,
} from '@/core/platform';

export interface DesktopState {
  settings?: DesktopSettings;
  /** An update the shell offers. */
  update?: DesktopUpdate;
  install?: DesktopInstall;
  tray?: DesktopTray;
}

export const desktopStore = createStore<DesktopState>(() => ({}));

/**
 * A failed read counts as no answer: the caller gets undefined and the store keeps its last tray.
 * A failure in setTray, by contrast, reaches the caller.
 */
export async function refreshTray(): Promise<DesktopTray | undefined> {
  const tray = await desktopBridge?.tray?.get().catch(() => undefined);
  if (tray) desktopStore.setState({ tray });
  return tray;
}

export async function setTray(patch: DesktopTray): Promise<DesktopTray | undefined> {
  const tray = await desktopBridge?.tray?.set(patch);
  if (tray) desktopStore.setState({ tray });
  return tray;
}

export async function setDesktopSettings(
  patch: DesktopSettings,
): Promise<DesktopSettings | undefined> {
  const settings = await desktopBridge?.setSettings(patch);
  if (settings) desktopStore.setState({ settings });
  return settings;
}

/** Mirrors the shell's settings, updates and tray into the store. */
export function startDesktopBridge(): () => void {
  const bridge = desktopBridge;
  if (!bridge) return () => {};
  const stops = [
    bridge.onSettings((settings) => desktopStore.setState({ settings })),
    bridge.onUpdate((update) => desktopStore.setState({ update })),
    bridge.onInstallState?.((install) => desktopStore.setState({ install })),
  ];
  void bridge.settings().then((settings) => desktopStore.setState({ settings }));
  void bridge.update().then((update) => desktopStore.setState({ update }));
  bridge.installState?.().then(
    (install) => desktopStore.setState({ install }),
    () => {},
  );
  void refreshTray();
  return () => {
    // A shell without onInstallState leaves undefined in the list, hence the optional call.
    for (const stop of stops) stop?.();
  };
}
