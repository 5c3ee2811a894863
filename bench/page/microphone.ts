export type MicrophoneAnswer = 'allow' | 'refuse' | 'busy' | 'missing' | 'ask';

/** What a test does with the microphone of the page. */
export interface BenchMicrophone {
  /** How the browser answers from now on; "ask" waits for the next answer. */
  answer(how: MicrophoneAnswer): void;
  /** Speaks a recording, as base64, into it. Resolves when it ended. */
  say(recording: string): Promise<void>;
  /** Open microphones. */
  live(): number;
  /** How often one was asked for. */
  asked(): number;
}

/**
 * A microphone that a test speaks into, in a room with a little noise. Installed before the app
 * loads, and written without imports, since the browser gets this function as text.
 */
export function installMicrophone(first: MicrophoneAnswer): void {
  if (!navigator.mediaDevices) return;
  let how = first;
  let asked = 0;
  const waiting: (() => void)[] = [];
  const tracks: MediaStreamTrack[] = [];
  let room: { context: AudioContext; air: GainNode } | undefined;

  function inRoom() {
    if (room) return room;
    const context = new AudioContext();
    const air = context.createGain();
    const noise = context.createBuffer(1, context.sampleRate, context.sampleRate);
    const samples = noise.getChannelData(0);
    for (let i = 0; i < samples.length; i++) samples[i] = (Math.random() - 0.5) * 0.002;
    const hiss = context.createBufferSource();
    hiss.buffer = noise;
    hiss.loop = true;
    hiss.connect(air);
    hiss.start();
    room = { context, air };
    return room;
  }

  const refusals: Partial<Record<MicrophoneAnswer, string>> = {
    refuse: 'NotAllowedError',
    busy: 'NotReadableError',
    missing: 'NotFoundError',
  };

  navigator.mediaDevices.getUserMedia = async () => {
    asked++;
    while (how === 'ask') await new Promise<void>((go) => waiting.push(go));
    const refusal = refusals[how];
    if (refusal) throw new DOMException('The bench says no', refusal);
    const { context, air } = inRoom();
    await context.resume();
    const destination = context.createMediaStreamDestination();
    air.connect(destination);
    const { stream } = destination;
    tracks.push(...stream.getTracks());
    return stream;
  };

  const microphone: BenchMicrophone = {
    answer(next) {
      how = next;
      for (const go of waiting.splice(0)) go();
    },
    async say(recording) {
      const { context, air } = inRoom();
      const bytes = Uint8Array.from(atob(recording), (char) => char.charCodeAt(0));
      const voice = context.createBufferSource();
      voice.buffer = await context.decodeAudioData(bytes.buffer);
      voice.connect(air);
      await new Promise((resolve) => {
        voice.onended = resolve;
        voice.start();
      });
    },
    live: () => tracks.filter(({ readyState }) => readyState === 'live').length,
    asked: () => asked,
  };
  Object.assign(window, { benchMicrophone: microphone });
}
