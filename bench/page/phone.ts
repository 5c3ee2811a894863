import type { PhonePlugins, PhoneShell } from '@/core/platform';

export interface PluginCall {
  plugin: string;
  method: string;
  options: unknown;
}

/** What a test holds of the phone: `window.benchPhone`. */
export interface BenchPhone {
  /**
   * In the order they were made, failed ones included; adding a listener is not noted here.
   */
  calls: PluginCall[];
  emit(plugin: string, event: string, payload: unknown): void;
  /**
   * Replaces an answer; a text begins "throw:" to fail with the rest as its message, and a function
   * works it out.
   */
  answer(plugin: string, method: string, value: unknown): void;
}

export interface PhoneOptions {
  platform: 'ios' | 'android';
  /** Plug-ins this phone lacks. */
  without: string[];
  /** Answers by "Plugin.method", beside those a phone with all permissions gives. */
  answers: Record<string, unknown>;
}

/**
 * A phone shell on the window. Speech hums through the bench's speech engine, clips play, and
 * requests leave through `benchFetch`, which no CORS rule binds.
 * Written without imports, since the browser gets this function as text.
 */
export function installPhone({ platform, without, answers }: PhoneOptions): void {
  const calls: PluginCall[] = [];
  const listeners = new Map<string, Set<(payload: unknown) => void>>();
  // The caller's answers are spread last, so they replace a default with the same key.
  const fixed = new Map<string, unknown>(
    Object.entries({
      'App.getInfo': { build: '126', version: '0.1.26', name: 'Tembrel' },
      'SpeechRecognition.available': { available: true },
      'SpeechRecognition.checkPermissions': { speechRecognition: 'granted' },
      'SpeechRecognition.requestPermissions': { speechRecognition: 'granted' },
      'TembrelAudio.duck': { result: 'granted' },
      'TembrelAudio.holdCallFocus': { result: 'granted' },
      'TembrelAudio.anyAppStatus': { access: true },
      'TembrelAudio.anyAppStart': { running: true },
      'TembrelAudio.anyAppControl': { ok: true },
      'TembrelAudio.deviceStatus': { notifications: 'granted', batteryUnrestricted: true },
      'TembrelAudio.requestNotifications': { notifications: 'granted' },
      'TembrelLoopback.start': { port: 49_152 },
      'TembrelDeviceMusic.status': { access: 'granted', base: '/_device/' },
      'TembrelDeviceMusic.request': { access: 'granted', base: '/_device/' },
      'TembrelDeviceMusic.scan': { songs: [] },
      ...answers,
    }),
  );

  let clip: HTMLAudioElement | undefined;
  // Work for methods without a fixed answer. A fixed one under the same key takes its place, so
  // answering "TextToSpeech.speak" with "throw:busy" makes speech fail without a sound.
  const doing: Record<string, (options: never) => unknown> = {
    'TextToSpeech.getSupportedVoices': () => ({
      voices: speechSynthesis.getVoices().map(({ voiceURI, name, lang, localService }) => ({
        voiceURI,
        name,
        lang,
        localService,
      })),
    }),
    'TextToSpeech.speak': (options: Parameters<PhonePlugins['TextToSpeech']['speak']>[0]) =>
      new Promise<void>((resolve, reject) => {
        // Drops what is still being said or waiting, so a new line starts at once instead of
        // queueing behind it.
        speechSynthesis.cancel();
        const line = new SpeechSynthesisUtterance(options.text);
        const { lang, rate, pitch, volume } = options;
        Object.assign(line, { lang, rate, pitch, volume });
        // The voice is a position in the list that getSupportedVoices returned, so both must use
        // the order of getVoices. A position outside the list gives null, which leaves the choice
        // to the browser.
        line.voice = speechSynthesis.getVoices()[options.voice] ?? null;
        // The app's call stays open until the line has been spoken.
        line.onend = () => resolve();
        line.onerror = () => reject(new Error('interrupted'));
        speechSynthesis.speak(line);
      }),
    'TextToSpeech.stop': () => speechSynthesis.cancel(),
    'TembrelAudio.playClip': (options: { base64: string; ext: string; volume: number }) =>
      new Promise<void>((resolve, reject) => {
        // Kept outside the call so that stopClip can reach the clip that is playing.
        clip = new Audio(`data:audio/${options.ext};base64,${options.base64}`);
        clip.volume = options.volume;
        // stopClip only pauses, and a paused clip never fires ended, so without onpause the app
        // would wait forever. Where both events fire, the second resolve has no effect.
        clip.onended = clip.onpause = () => resolve();
        clip.play().catch(reject);
      }),
    'TembrelAudio.stopClip': () => clip?.pause(),
    'Http.request': (options: unknown) =>
      (window as unknown as { benchFetch(options: unknown): unknown }).benchFetch(options),
  };

  const plugins = new Map<string, unknown>();
  const plugin = (name: string) => {
    // Checked before the proxy is made, since a proxy would seem to have every method.
    if (without.includes(name)) return undefined;
    // The same name gives the same object each time, as an installed plug-in would.
    const made =
      plugins.get(name) ??
      new Proxy(
        {},
        {
          get(_, method: string) {
            // Awaiting a plug-in must not call it.
            if (method === 'then') return undefined;
            if (method === 'addListener') {
              return async (event: string, handler: (payload: unknown) => void) => {
                // emit builds the same key from plug-in and event, so equal event names of two
                // plug-ins stay apart.
                const key = `${name}.${event}`;
                const set = listeners.get(key) ?? new Set();
                listeners.set(key, set.add(handler));
                return { remove: async () => void set.delete(handler) };
              };
            }
            return async (options: never) => {
              const key = `${name}.${method}`;
              // Noted before the answer is worked out, so a test also sees calls that fail.
              calls.push({ plugin: name, method, options });
              const value = fixed.get(key);
              if (typeof value === 'string' && value.startsWith('throw:')) {
                // Six is the length of "throw:", so "throw:denied" fails with "denied". The
                // function is async, so the app gets a rejected promise, not an exception at the
                // call.
                throw new Error(value.slice(6));
              }
              if (typeof value === 'function') return value(options);
              // Asks whether the key is there, not whether it has a value: an answer set to
              // undefined still counts and keeps the work in doing from running.
              return fixed.has(key) ? value : doing[key]?.(options);
            };
          },
        },
      );
    plugins.set(name, made);
    return made;
  };

  const phone: BenchPhone = {
    calls,
    emit: (name, event, payload) => {
      for (const handler of listeners.get(`${name}.${event}`) ?? []) handler(payload);
    },
    // Holds from the next call on, also for plug-ins the app already has, because each call looks
    // its answer up again.
    answer: (name, method, value) => void fixed.set(`${name}.${method}`, value),
  };
  const shell: PhoneShell = { platform, plugin: plugin as PhoneShell['plugin'] };
  Object.assign(window, { tembrelPhone: shell, benchPhone: phone });
}
