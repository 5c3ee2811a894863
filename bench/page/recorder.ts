/**
 * Listens to what the page sends to its loudspeaker. Installed before the app loads, and written
 * without imports, since the browser gets this function as text.
 *
 * Audio graphs are tapped where they meet the destination. Elements that play on their own are
 * tapped at the element; those of another origin are asked for with CORS, or the browser would
 * hand out silence.
 */
export function installRecorder(): void {
  // Without Web Audio nothing is patched and `benchRecorder` stays undefined.
  if (!window.AudioContext) return;
  const rate = 16_000;
  const chunks: Float32Array[] = [];
  let length = 0;
  let ear: { ctx: AudioContext; input: Promise<AudioNode> } | undefined;

  // The natives are kept before the patches below replace them. The recorder wires its own nodes
  // through these, so its graph never passes through the patched versions.
  type Wire = (this: AudioNode, to?: AudioNode) => unknown;
  const connect = AudioNode.prototype.connect as Wire;
  const disconnect = AudioNode.prototype.disconnect as Wire;
  const sourceOf = AudioContext.prototype.createMediaElementSource;
  const play = HTMLMediaElement.prototype.play;

  // Mixes the channels down to their mean and posts 1024 samples at a time, which is eight blocks
  // of 128 or 64 ms at 16 kHz. Blocks without input are written as zeros, so pauses keep their
  // length in the recording. Posting copies the block, which is why it can be filled again at
  // once.
  const worklet = `registerProcessor('ear', class extends AudioWorkletProcessor {
    constructor() { super(); this.block = new Float32Array(1024); this.at = 0; }
    process([input]) {
      const channels = input ?? [];
      for (let i = 0; i < 128; i++) {
        let sum = 0;
        for (const channel of channels) sum += channel[i];
        this.block[this.at++] = channels.length ? sum / channels.length : 0;
      }
      if (this.at === this.block.length) {
        this.port.postMessage(this.block);
        this.at = 0;
      }
      return true;
    }
  })`;

  function listen(): Promise<AudioNode> {
    if (!ear) {
      const ctx = new AudioContext({ sampleRate: rate });
      const module = URL.createObjectURL(new Blob([worklet], { type: 'text/javascript' }));
      const input = ctx.audioWorklet.addModule(module).then(() => {
        const node = new AudioWorkletNode(ctx, 'ear');
        node.port.onmessage = ({ data }: MessageEvent<Float32Array>) => {
          chunks.push(data);
          length += data.length;
        };
        // A node that leads nowhere is not run; this one adds silence.
        connect.call(node, ctx.destination);
        return node;
      });
      // Set before the module has loaded, so that callers arriving meanwhile share one context and
      // one promise.
      ear = { ctx, input };
    }
    // Autoplay rules may hold the context back until the user acts, so each call tries again. No
    // samples are counted while it is suspended.
    if (ear.ctx.state !== 'running') void ear.ctx.resume().catch(() => {});
    return ear.input;
  }

  const taps = new WeakMap<BaseAudioContext, MediaStreamAudioDestinationNode>();
  function tapOf(ctx: BaseAudioContext): MediaStreamAudioDestinationNode | undefined {
    // Offline contexts render without a loudspeaker, and the recorder's own context must not
    // record itself.
    if (!(ctx instanceof AudioContext) || ctx === ear?.ctx) return undefined;
    let tap = taps.get(ctx);
    if (!tap) {
      tap = ctx.createMediaStreamDestination();
      taps.set(ctx, tap);
      const { stream } = tap;
      void listen().then((input) => {
        if (ear) connect.call(ear.ctx.createMediaStreamSource(stream), input);
      });
      // When the app's context starts or resumes, the recorder's context gets another chance to do
      // so too.
      ctx.addEventListener('statechange', () => void listen());
    }
    return tap;
  }

  // The tap is an extra connection beside the real one. All arguments and the result pass through,
  // so chained calls and connections to an AudioParam work as before.
  AudioNode.prototype.connect = function (this: AudioNode, ...to: unknown[]) {
    const target = to[0];
    const tap = target instanceof AudioDestinationNode ? tapOf(this.context) : undefined;
    if (tap) connect.call(this, tap);
    return Reflect.apply(connect, this, to);
  } as typeof AudioNode.prototype.connect;
  // Only a call that names the destination needs the tap removed by hand; one without arguments
  // already drops every output, the tap included.
  AudioNode.prototype.disconnect = function (this: AudioNode, ...from: unknown[]) {
    const tap = from[0] instanceof AudioDestinationNode ? taps.get(this.context) : undefined;
    if (tap) disconnect.call(this, tap);
    Reflect.apply(disconnect, this, from);
  } as typeof AudioNode.prototype.disconnect;

  interface ElementTap {
    track: MediaStreamTrack;
    source: AudioNode;
    level: GainNode;
  }
  // 'routed' marks an element that the app feeds into a graph of its own. The destination's tap
  // hears it there, and a second tap at the element would record it twice.
  const elements = new WeakMap<HTMLMediaElement, ElementTap | 'routed'>();
  const known = new WeakSet<HTMLMediaElement>();

  AudioContext.prototype.createMediaElementSource = function (element) {
    const tap = elements.get(element);
    if (tap && tap !== 'routed') disconnect.call(tap.level);
    elements.set(element, 'routed');
    return sourceOf.call(this, element);
  };

  async function tapElement(element: HTMLMediaElement): Promise<void> {
    const input = await listen();
    const before = elements.get(element);
    // Checked after the await, with no further wait before the tap is stored, so two quick
    // 'playing' events can't both add one. A tap whose track has ended is replaced.
    if (!ear || before === 'routed' || before?.track.readyState === 'live') return;
    if (before) disconnect.call(before.level);
    const capture = element as HTMLMediaElement & { captureStream(): MediaStream };
    const track = capture.captureStream().getAudioTracks()[0];
    if (!track) return;
    const source = ear.ctx.createMediaStreamSource(new MediaStream([track]));
    const level = ear.ctx.createGain();
    // The captured stream is full and loud whatever the element's volume says.
    const follow = () => {
      level.gain.value = element.muted ? 0 : element.volume;
    };
    follow();
    element.addEventListener('volumechange', follow);
    connect.call(source, level);
    connect.call(level, input);
    elements.set(element, { track, source, level });
  }

  HTMLMediaElement.prototype.play = function () {
    if (!known.has(this)) {
      known.add(this);
      // Waits for 'playing' because the captured stream may have no audio track before then.
      this.addEventListener('playing', () => void tapElement(this).catch(() => {}));
    }
    return play.call(this);
  };

  const src = Object.getOwnPropertyDescriptor(HTMLMediaElement.prototype, 'src');
  if (src?.set) {
    const set = src.set;
    Object.defineProperty(HTMLMediaElement.prototype, 'src', {
      ...src,
      set(this: HTMLMediaElement, address: string) {
        const origin = new URL(address, location.href).origin;
        // Has to precede the native setter, which starts loading with the CORS mode of that
        // moment. Relative addresses resolve to the page's origin and stay as they are, as do blob
        // addresses the page made.
        if (/^http/.test(origin) && origin !== location.origin) this.crossOrigin = 'anonymous';
        set.call(this, address);
      },
    });
  }
  window.Audio = new Proxy(window.Audio, {
    construct(NativeAudio, [address]: [string?]) {
      const element = new NativeAudio();
      // The native constructor would set the address without passing through the patched setter.
      if (address !== undefined) element.src = address;
      return element;
    },
  });

  Object.assign(window, {
    benchRecorder: {
      /** The samples from a place on, as text that survives the way to the test. */
      read(from: number) {
        const all = new Float32Array(length);
        let at = 0;
        for (const chunk of chunks) {
          all.set(chunk, at);
          at += chunk.length;
        }
        // Full scale becomes 32,767, so 0.5 is stored as 16,384. A start past the end gives an
        // empty part.
        const part = Int16Array.from(all.subarray(from), (v) => Math.round(v * 32_767));
        const bytes = new Uint8Array(part.buffer);
        let text = '';
        // Goes in slices, since spreading a long recording into one call would exceed the limit on
        // arguments.
        for (let i = 0; i < bytes.length; i += 8192) {
          text += String.fromCharCode(...bytes.subarray(i, i + 8192));
        }
        return { rate, samples: btoa(text) };
      },
      // The count of samples so far, to be given to `read` later as its start; 16,000 of them are
      // one second.
      now: () => length,
    },
  });
}
