/**
 * Replaces the browser's speech synthesis with a queue that speaks one line at a time. `speak`
 * queues an utterance, and `next` logs it, starts a tone and sets a timer for the length of the
 * text. The timer or `cancel` then calls the line's `stop`, which silences the tone, completes the
 * log entry, tells the utterance and moves on to the next line. Log entries are changed in place,
 * so a reader of the log sees endings appear later.
 */
export interface BenchVoice {
  name: string;
  lang: string;
  /** The pitch it speaks at, so that a recording tells the voices apart. */
  hz: number;
}

export interface SpokenLine {
  text: string;
  voice: string | undefined;
  lang: string;
  rate: number;
  pitch: number;
  volume: number;
  /** Page time in milliseconds. */
  at: number;
  /** How it ended; absent while it speaks. */
  end?: 'end' | 'canceled';
}

/**
 * A speech engine for a browser without voices: it takes as long as a reader would, hums at the
 * voice's pitch so that a recording hears it, and keeps what it said in `benchSpoken`.
 * Written without imports, since the browser gets this function as text.
 */
export function installSpeech(options: { voices: BenchVoice[]; msPerWord: number }): void {
  const spoken: SpokenLine[] = [];
  // Leaves out the pitch, which real voices don't have; `hum` looks it up again by name.
  const voices = options.voices.map((voice, at) => ({
    voiceURI: `bench:${voice.name}`,
    name: voice.name,
    lang: voice.lang,
    localService: true,
    default: at === 0,
  }));
  type Voice = (typeof voices)[number];

  class Utterance extends EventTarget {
    lang = '';
    voice: Voice | null = null;
    volume = 1;
    rate = 1;
    pitch = 1;
    onstart: ((event: Event) => void) | null = null;
    onend: ((event: Event) => void) | null = null;
    onerror: ((event: Event) => void) | null = null;
    onboundary: ((event: Event) => void) | null = null;
    constructor(public text = '') {
      super();
    }
    /**
     * Calls the `on…` property first and then the listeners, with the same event.
     */
    tell(type: 'start' | 'end' | 'error', error?: string): void {
      const event = Object.assign(new Event(type), { utterance: this, error, elapsedTime: 0 });
      this[`on${type}`]?.(event);
      this.dispatchEvent(event);
    }
  }

  let sound: AudioContext | undefined;
  function hum(voice: Voice | undefined, line: Utterance, seconds: number): () => void {
    sound ??= new AudioContext();
    void sound.resume().catch(() => {});
    const tone = sound.createOscillator();
    const level = sound.createGain();
    // A voice of 200 Hz at pitch 1.5 hums at 300 Hz; one that isn't in the options starts from 180
    // Hz.
    const hz = options.voices.find((v) => v.name === voice?.name)?.hz ?? 180;
    tone.frequency.value = hz * line.pitch;
    level.gain.value = 0.3 * line.volume;
    tone.connect(level).connect(sound.destination);
    tone.start();
    // The end is set on the audio clock, and the returned function can bring it forward.
    tone.stop(sound.currentTime + seconds);
    return () => {
      tone.stop();
      level.disconnect();
    };
  }

  class Engine extends EventTarget {
    onvoiceschanged: ((event: Event) => void) | null = null;
    paused = false;
    private waiting: Utterance[] = [];
    private current: { line: Utterance; stop: (how: 'end' | 'canceled') => void } | undefined;

    get speaking(): boolean {
      return this.current !== undefined;
    }
    get pending(): boolean {
      return this.waiting.length > 0;
    }
    getVoices(): Voice[] {
      return voices;
    }
    speak(line: Utterance): void {
      this.waiting.push(line);
      if (!this.current) this.next();
    }
    cancel(): void {
      // The queue is emptied first, or stopping the current line would start the next one. Lines
      // that never began get an error but no log entry.
      const dropped = this.waiting.splice(0);
      this.current?.stop('canceled');
      for (const line of dropped) line.tell('error', 'canceled');
    }
    pause(): void {
      this.paused = true;
    }
    resume(): void {
      this.paused = false;
    }
    private next(): void {
      const line = this.waiting.shift();
      if (!line) return;
      // The language has to match exactly, so "en" doesn't find "en-US" and falls to the first
      // voice.
      const voice = line.voice ?? voices.find((v) => v.lang === line.lang) ?? voices[0];
      const words = line.text.split(/\s+/).filter(Boolean).length;
      // Ten words at 300 ms each and rate 2 take 1500 ms. Empty text has no words and still takes
      // 60 ms.
      const ms = Math.max(60, (words * options.msPerWord) / line.rate);
      const entry: SpokenLine = {
        text: line.text,
        voice: voice?.name,
        lang: line.lang,
        rate: line.rate,
        pitch: line.pitch,
        volume: line.volume,
        at: performance.now(),
      };
      spoken.push(entry);
      const silence = hum(voice, line, ms / 1000);
      const timer = setTimeout(() => this.current?.stop('end'), ms);
      this.current = {
        line,
        stop: (how) => {
          // Without this, the timer of a canceled line would cut off the one after it.
          clearTimeout(timer);
          silence();
          entry.end = how;
          // Cleared before the utterance is told, so its handler sees an idle engine and can speak
          // again at once. The check after the call keeps a line started that way from being
          // overlapped by another.
          this.current = undefined;
          line.tell(how === 'end' ? 'end' : 'error', how === 'end' ? undefined : how);
          if (!this.current) this.next();
        },
      };
      // Comes a task later, so `speak` has returned before a start handler runs.
      setTimeout(() => line.tell('start'), 0);
    }
  }

  const engine = new Engine();
  // The browser's own property has only a getter, so a plain assignment would not replace it.
  Object.defineProperty(window, 'speechSynthesis', { value: engine, configurable: true });
  Object.assign(window, { SpeechSynthesisUtterance: Utterance, benchSpoken: spoken });
  // Browsers hand out their voices a moment after the page asks for the first time.
  setTimeout(() => {
    const event = new Event('voiceschanged');
    engine.onvoiceschanged?.(event);
    engine.dispatchEvent(event);
  }, 0);
}
