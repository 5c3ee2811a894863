import { handleCallCommand, questionHeard } from '@/core/agent';
import { type Station, saveBreak } from '@/core/db';
import { abortable, createEmitter } from '@/core/flow';
import { errorMessage } from '@/core/text';
import { type Ears, makeEars } from '@/core/voice';
import { type CallBrain, openCall } from './callBrain';
import { CallSession } from './callSession';
import { type CallState, noCall } from './callState';
import { HostMouth } from './hostMouth';
import { MusicHold } from './musicHold';
import { playRing } from './ringTone';
import { callDeps, type OnAir, stationToReach } from './station';
import type { CallLine } from './types';

interface Call {
  /** The listener hung up before the hosts' line was set up. */
  hungUp: AbortController;
  session?: CallSession;
  /** What the listener typed or pressed while the hosts' line was set up. */
  early: ((session: CallSession) => void)[];
  /** The device's records are about to change hands: nothing is added to them. */
  left?: boolean;
  over: Promise<void>;
}

/** The one line to the station: a call from the press of the button until the music is back. */
export class CallStore {
  state: CallState = noCall;
  private readonly events = createEmitter<{ state: CallState }>();
  readonly on = this.events.on;
  private call: Call | undefined;

  constructor(private readonly app: OnAir) {}

  /** Resolves when the call is over. There is one at a time. */
  async start(): Promise<void> {
    if (this.call) return;
    const call: Call = { hungUp: new AbortController(), early: [], over: Promise.resolve() };
    this.call = call;
    call.over = this.run(call).finally(() => {
      this.call = undefined;
    });
    await call.over;
  }

  async hangUp(): Promise<void> {
    this.call?.hungUp.abort();
    await this.call?.session?.hangUp();
  }

  /** Ends the call without a last word. Resolves when nothing of it is left. */
  async leave(): Promise<void> {
    const { call } = this;
    if (!call) return;
    call.left = true;
    call.hungUp.abort();
    void call.session?.leave();
    await call.over;
  }

  talk = () => this.call?.session?.talk();
  toggleMute = () => this.tell((session) => session.toggleMute());
  type = (text: string) => this.tell((session) => session.type(text));

  /** Puts the screen of an ended call away. */
  close(): void {
    if (this.state.status === 'ended') this.set({ open: false });
  }

  private tell(what: Call['early'][number]): void {
    const { call } = this;
    if (call?.session) what(call.session);
    else call?.early.push(what);
  }

  private publish(state: CallState): void {
    this.state = state;
    this.events.emit('state', state);
  }

  private set(patch: Partial<CallState>): void {
    this.publish({ ...this.state, ...patch });
  }

  private async run(call: Call): Promise<void> {
    const { radio, player } = this.app;
    const pressedAt = Date.now();
    const { signal } = call.hungUp;
    this.publish({ ...noCall, open: true, status: 'ringing' });
    const music = new MusicHold({
      player,
      isAnyApp: () => radio.anyAppActive,
      stationId: () => (radio.state.onAir ? radio.state.stationId : undefined),
    });
    // Hosts who talk between two songs fall silent with the next line: by then the song must wait.
    const held = music.hold().catch(() => {});
    radio.setCall(true);
    const rung = playRing(signal);
    try {
      const station = await abortable(this.station(), signal);
      const { brain, ears } = await abortable(this.connect(station), signal);
      const session = new CallSession({
        brain,
        ears,
        mouth: new HostMouth(brain.hosts, station.id),
        music: { hold: () => held, resume: () => music.resume() },
        ring: () => rung,
        questionHeard,
        answerQuestion: (said) => handleCallCommand({ said, origin: 'call-in' }),
        pressedAt,
      });
      call.session = session;
      const hosts = {
        stationName: station.name,
        hostIds: brain.hosts.map(({ id }) => id),
        scripted: !brain.brain,
      };
      this.set({ ...session.state, ...hosts });
      session.on('state', (state) => this.set(state));
      for (const tell of call.early) tell(session);
      await session.start();
      if (!call.left) await keep(station, session.state.lines).catch(() => {});
    } catch (error) {
      const wasHungUp = signal.aborted;
      call.hungUp.abort();
      const musicIsBack = await music.resume().catch(() => false);
      const reason = wasHungUp ? { endedReason: 'you' as const } : { error: errorMessage(error) };
      this.set({ status: 'ended', musicIsBack, ...reason });
    } finally {
      radio.setCall(false);
    }
  }

  private async station(): Promise<Station> {
    const station = await stationToReach(this.app.radio);
    if (!station) throw new Error('Pick a station first, then call it.');
    return station;
  }

  private async connect(station: Station): Promise<{ brain: CallBrain; ears: Ears }> {
    const brain = await openCall(station, 'voice', callDeps(this.app));
    return { brain, ears: await makeEars(brain.lead.language) };
  }
}

/** The hosts' side goes into the on-air history; the listener's words stay theirs. */
async function keep(station: Station, said: readonly CallLine[]): Promise<void> {
  const lines = said.flatMap(({ hostId, text }) => (hostId ? { hostId, text } : []));
  const isConversation = lines.length > 1 || said.some(({ who }) => who === 'you');
  if (!lines.length || !isConversation) return;
  await saveBreak({ stationId: station.id, at: Date.now(), lines, topics: ['call'] });
}
