import type { Host } from '@/core/db';
import { voiceLines } from '../prepare/voiceLines';
import { BreakFit } from './fit';
import { oneLineBreak } from './oneLine';
import { playBreak } from './playBreak';
import type { AiringBreak, Show } from './show';
import type { AirMode } from './sound';
import { silent } from './studio';

/** A lookup that takes longer than this is covered by a word of the host. */
const patienceMs = 2500;
const voiceMs = 6000;
const lines = [
  'One sec, let me pull that up.',
  'Good question. Give me a second to check.',
  "Hang on, I'm looking that up right now.",
  'Let me check that for you, one moment.',
];

/** What the lead host says while the listener waits for an answer: one line at most. */
export class HoldLine {
  private saying: Promise<boolean> | undefined;
  private isAnswered = false;

  constructor(private readonly show: Show) {}

  /** A lookup begins. */
  onLookup = (): void =>
    this.show.later(() => {
      if (this.isWanted) this.saying ??= this.say().catch(() => false);
    }, patienceMs);

  /** The answer is there. Resolves once nobody speaks, with whether a line was said. */
  async end(): Promise<boolean> {
    this.isAnswered = true;
    return (await this.saying) ?? false;
  }

  private get isWanted(): boolean {
    return !this.isAnswered && !this.show.over && !this.show.studio.inCall;
  }

  private async say(): Promise<boolean> {
    const { show } = this;
    const [lead] = show.hosts;
    const text = lines[Math.floor(Math.random() * lines.length)];
    if (!lead || !text) return false;
    const options = { stationId: show.station.id, timeoutMs: voiceMs };
    const [clip] = voiceLines([{ host: lead, text }], options, {});
    await clip;
    // Someone may be on air; by then the answer may have come.
    const turn = show.studio.airLock.then(async () => {
      if (!clip || !this.isWanted) return false;
      await speak(show, lead, text, clip);
      return true;
    });
    show.studio.airLock = turn.catch(() => {});
    return turn;
  }
}

/** On air like a break, but nothing that anyone keeps or counts. */
async function speak(
  show: Show,
  lead: Host,
  text: string,
  clip: Parameters<typeof oneLineBreak>[0]['clip'],
): Promise<void> {
  const { player, station, studio } = show;
  const mode: AirMode = show.source === 'anyapp' ? 'anyapp' : 'over';
  const controller = new AbortController();
  const now = Date.now();
  const record = { id: `hold-${now}`, createdAt: now, updatedAt: now, at: now };
  const airing: AiringBreak = {
    controller,
    record: { ...record, stationId: station.id, lines: [], topics: [] },
    segments: [],
    skipNoted: true,
  };
  show.airing = airing;
  show.set({ ...silent, phase: 'talking', speakingHostId: lead.id, caption: text });
  const nothing = () => {};
  try {
    await playBreak(player, oneLineBreak({ station, host: lead, kind: 'callin', text, clip }), {
      mode,
      fit: new BreakFit(player, mode, undefined),
      signal: controller.signal,
      chime: true,
      onStale: () => controller.abort(),
      onLine: nothing,
      onConfirmed: nothing,
      onLineEnd: nothing,
    });
  } finally {
    if (show.airing === airing) show.airing = undefined;
    show.set({ ...silent, phase: studio.inCall ? 'music' : 'preparing' });
  }
}
