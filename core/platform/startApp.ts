import { attachDeepLinks } from './deepLinks';
import { appPlugin, isNative, plugin, shellPlatform } from './shell';

const splashFadeMs = 180;
let started = false;

/** The phone's own start-up step. `onBack` returns true when it used the back press up. */
export async function startApp(options: { onBack?: () => unknown } = {}): Promise<void> {
  if (!isNative || started) return;
  started = true;
  attachDeepLinks();
  followTheme();
  if (shellPlatform === 'android')
    appPlugin?.addListener('backButton', () => goBack(options.onBack)).catch(() => {});
  // Two frames, so that the splash screen uncovers a painted page.
  await nextFrame();
  await nextFrame();
  await plugin('SplashScreen')
    ?.hide({ fadeOutDuration: splashFadeMs })
    .catch(() => {});
}

const nextFrame = () => new Promise(requestAnimationFrame);

function followTheme(): void {
  const page = document.documentElement;
  const apply = () => {
    const style = page.dataset.theme === 'light' ? 'LIGHT' : 'DARK';
    plugin('StatusBar')
      ?.setStyle({ style })
      .catch(() => {});
  };
  apply();
  new MutationObserver(apply).observe(page, { attributeFilter: ['data-theme'] });
}

function goBack(onBack?: () => unknown): void {
  try {
    if (onBack?.() === true) return;
  } catch (error) {
    console.error('[tembrel] back handler failed', error);
  }
  appPlugin?.minimizeApp().catch(() => {});
}
