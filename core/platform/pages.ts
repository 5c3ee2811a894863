import { isHttpUrl } from './http';
import { desktopBridge, isNative, plugin } from './shell';

const toolbarColor = '#0a0a0b';

export async function openForSignIn(address: string): Promise<void> {
  if (desktopBridge) await desktopBridge.openExternal(address);
  else if (isNative)
    await plugin('Browser')?.open({ url: address, presentationStyle: 'popover', toolbarColor });
  else location.assign(address);
}

/** Opens a web page outside the app; anything that is no web address is left alone. */
export async function openLink(address: string): Promise<void> {
  const url = address.trim();
  if (!isHttpUrl(url)) return;
  if (desktopBridge) await desktopBridge.openExternal(url);
  else if (isNative) await plugin('Browser')?.open({ url, toolbarColor });
  else window.open(url, '_blank', 'noopener');
}
