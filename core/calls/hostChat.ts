import { questionHeard } from '@/core/agent';
import { getKv, putKv, watchQuery } from '@/core/db';
import { abortable, createEmitter, serial } from '@/core/flow';
import { onFocusOffer } from '@/core/music';
import { answerFocusOffer, chatOnAirKey, type Effect, focusLine } from '@/core/radio';
import { newId } from '@/core/text';
import { applyActivity, elapsedReasoningMs, type LiveActivity, newActivity } from './activity';
import { ChatBrain } from './chatBrain';
import { type ChatMessage, type HostChatState, noChat, type OfferAnswer } from './chatState';
import {
  type ChatThread,
  clearThread,
  inOrder,
  savedThread,
  saveThread,
  unite,
} from './chatThread';
import { noAnswerNotice } from './fixedLines';
import type { OnAir } from './station';
import type { CallReply } from './types';

/** How many messages before the new one a host reads. */
const historyLength = 14;

/** What the listener and the hosts write each other while the music plays. */
export class HostChat {
  state: HostChatState = noChat;
  private readonly events = createEmitter<{ state: HostChatState }>();
  readonly on = this.events.on;
  private readonly brain: ChatBrain;
  private loading: Promise<void> | undefined;
  private unwatch: (() => void) | undefined;
  /** How many listeners have left it. */
  private left = 0;
  /** What this tab has changed since it last saved. */
  private readonly changed = new Map<string, ChatMessage>();

  private readonly inTurn = serial();
  /** The listener's messages that wait for their turn. */
  private readonly waiting = new Set<string>();
  /** Ends the reply that is being written. */
  private reply: AbortController | undefined;
  /** A question counts as put once the listener can have read it. */
  private asked: { question: Effect; at: number } | undefined;

  constructor(app: OnAir) {
    this.brain = new ChatBrain(app);
    onFocusOffer(({ outcome }) => {
      if (outcome) this.offerEnded(outcome.id, outcome.is);
    });
  }

  /** Brings back the last hours' messages, and from then on those of other tabs. */
  load(): Promise<void> {
    this.loading ??= this.restore();
    return this.loading;
  }

  async setOpen(open: boolean): Promise<void> {
    this.set({ open, ...(open && { unread: 0 }) });
    if (!open) return;
    this.brain.warm().catch(() => {});
    await this.load();
    if (!this.waiting.size) await this.noteRead();
  }

  async setOnAir(onAir: boolean): Promise<void> {
    this.set({ onAir });
    await putKv(chatOnAirKey, onAir).catch(() => {});
  }

  /** Resolves when the hosts have answered. They answer one message after the other. */
  async send(text: string): Promise<void> {
    const words = text.trim();
    if (!words) return;
    const { left } = this;
    await this.load();
    if (left !== this.left) return;
    const message: ChatMessage = { id: newId(), who: 'you', text: words, at: this.now() };
    this.waiting.add(message.id);
    this.put(message);
    await this.inTurn(() => this.answer(message));
  }

  /** Ends the reply that is being written, and keeps what there is of it. */
  stop(): void {
    const { messages, live } = this.state;
    const pending = messages.findLast((message) => message.pending);
    if (!this.reply || !pending) return;
    this.reply.abort();
    this.put({
      ...pending,
      pending: undefined,
      text: live?.text.trim() ?? '',
      notice: 'Stopped.',
      // Nobody knows what it was about to tell.
      outside: true,
      ...(live?.reasoning && {
        thought: { text: live.reasoning, ms: elapsedReasoningMs(live) },
      }),
    });
    this.rest();
  }

  /** Empties the thread, also for other tabs. */
  async clear(): Promise<void> {
    this.forget();
    await clearThread().catch(() => {});
  }

  /** Lets go of a thread whose listener leaves. What is saved belongs to their records. */
  leave(): void {
    this.left++;
    this.unwatch?.();
    this.loading = undefined;
    this.forget();
    this.set(noChat);
  }

  private forget(): void {
    this.reply?.abort();
    this.waiting.clear();
    this.changed.clear();
    this.asked = undefined;
    this.set({ messages: [], unread: 0 });
    this.rest();
  }

  async answerOffer(id: string, yes: boolean): Promise<void> {
    const message = this.openOffer(id);
    if (!message) return;
    const outcome = await answerFocusOffer(id, yes).catch(() => undefined);
    this.offerEnded(id, outcome ? (yes ? 'yes' : 'no') : 'gone');
    if (!outcome) return;
    const { hostId } = message;
    this.put({ id: newId(), who: 'host', hostId, text: focusLine(outcome), at: this.now() });
  }

  private openOffer = (id: string): ChatMessage | undefined =>
    this.state.messages.find(({ offer }) => offer?.id === id && !offer.answer);

  private offerEnded(id: string, is: string): void {
    const message = this.openOffer(id);
    const answer: OfferAnswer = is === 'yes' || is === 'no' ? is : 'gone';
    if (message?.offer) this.put({ ...message, offer: { ...message.offer, answer } });
  }

  private async answer(said: ChatMessage): Promise<void> {
    if (!this.waiting.delete(said.id)) return;
    await this.noteRead(said.at);
    const earlier = this.state.messages.filter(
      ({ id, text }) => text && id !== said.id && !this.waiting.has(id),
    );
    const history = [...earlier.slice(-historyLength), said];

    this.reply = new AbortController();
    const { signal } = this.reply;
    // The answer stands behind its question, however much the listener has written meanwhile.
    const { at } = said;
    let pending: ChatMessage = { id: newId(), who: 'host', text: '', at, pending: true };
    this.put(pending);
    this.set({ busy: true, live: newActivity() });
    const follow = (change: (live: LiveActivity) => LiveActivity) => {
      const { live } = this.state;
      if (live && !signal.aborted) this.set({ live: change(live) });
    };
    try {
      const brain = await abortable(this.brain.get(), signal);
      pending = { ...pending, hostId: brain.lead.id };
      this.put(pending);
      const reply = brain.reply(said.text, history, {
        signal,
        activity: (event) => follow((live) => applyActivity(live, event)),
        onLoading: (loading) =>
          follow((live) => (live.text || live.reasoning ? live : { ...live, loading })),
      });
      this.settle(pending, await abortable(reply, signal));
    } catch (error) {
      // Whoever ended it has settled its message.
      if (signal.aborted) return;
      this.put({ ...pending, pending: undefined, notice: noAnswerNotice(error) });
    }
    this.rest();
    if (this.state.open && !this.waiting.size) await this.noteRead();
  }

  private settle(pending: ChatMessage, reply: CallReply): void {
    const { lines, thought, outside, question, notice, remembered, actionId, offer } = reply;
    const [first = { text: '' }, ...others] = lines;
    const messages: ChatMessage[] = [
      { ...pending, ...first, pending: undefined, ...(thought && { thought }) },
      ...others.map((line) => ({ ...line, id: newId(), who: 'host' as const, at: pending.at })),
    ];
    Object.assign(messages.at(-1) ?? {}, { notice, remembered, actionId, offer });
    this.put(...messages.map((message) => (outside ? { ...message, outside } : message)));
    if (question) this.asked = { question, at: Date.now() };
    const { open, unread } = this.state;
    if (!open) this.set({ unread: unread + lines.length });
  }

  /** From now on a yes of the listener answers what the hosts asked before `by`. */
  private async noteRead(by = Date.now()): Promise<void> {
    const { asked } = this;
    if (!asked || asked.at > by) return;
    this.asked = undefined;
    await questionHeard(asked.question).catch(() => {});
  }

  /** No two of this tab's own messages have the same time, which is their order. */
  private now = () => Math.max(Date.now(), (this.state.messages.at(-1)?.at ?? 0) + 1);

  private rest(): void {
    this.reply = undefined;
    this.set({ busy: false, live: undefined });
  }

  private async restore(): Promise<void> {
    const take = (thread?: ChatThread) => {
      const { messages } = this.state;
      this.set({ messages: unite(messages, thread, this.changed, Date.now()) });
    };
    const { left } = this;
    const isOnAir = async () => (await getKv<boolean>(chatOnAirKey))?.value === true;
    const [thread, onAir] = await Promise.all([
      savedThread().catch(() => undefined),
      isOnAir().catch(() => false),
    ]);
    if (left !== this.left) return;
    take(thread);
    this.set({ onAir });
    const watching = [
      watchQuery(savedThread, take),
      watchQuery(isOnAir, (onAir) => this.set({ onAir })),
    ];
    this.unwatch = () => {
      for (const stop of watching) stop();
    };
  }

  private put(...messages: ChatMessage[]): void {
    const all = new Map(this.state.messages.map((message) => [message.id, message]));
    for (const message of messages) {
      all.set(message.id, message);
      this.changed.set(message.id, message);
    }
    this.set({ messages: inOrder(all.values()) });
    // A full disk keeps no thread; the chat goes on.
    this.save().catch(() => {});
  }

  private async save(): Promise<void> {
    const saving = new Map(this.changed);
    await saveThread(this.state.messages, saving);
    for (const [id, message] of saving) {
      if (this.changed.get(id) === message) this.changed.delete(id);
    }
  }

  private set(patch: Partial<HostChatState>): void {
    this.state = { ...this.state, ...patch };
    this.events.emit('state', this.state);
  }
}
