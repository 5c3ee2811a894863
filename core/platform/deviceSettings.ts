import type { DeviceStatus } from './phone';
import { audioPlugin, shellPlatform } from './shell';

export async function deviceStatus(): Promise<DeviceStatus | undefined> {
  return audioPlugin?.deviceStatus().catch(() => undefined);
}

export async function requestNotifications(): Promise<string | undefined> {
  return (await audioPlugin?.requestNotifications())?.notifications;
}

/** iOS has one settings page for an app; only Android opens the page of one permission. */
export async function openAppSettings(target: 'notifications' | 'app' | 'anyapp'): Promise<void> {
  await audioPlugin?.openSettings({ target: shellPlatform === 'ios' ? 'app' : target });
}
