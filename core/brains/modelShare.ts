/*
 * Tracks whether this device serves models to the listener's other devices. A watched query keeps
 * the number of placed providers current, the stored setting is read on the first start, and each
 * real change of state goes out as one event.
 */
import { getKv, putKv, watchQuery } from '@/core/db';
import { createEmitter } from '@/core/flow';
import { isChatgptBrain, listProviders, placedOn } from './placement';

export interface ModelShareState {
  /** The listener lets the other devices use the models placed here. */
  enabled: boolean;
  /** How many providers are placed on this device. */
  placed: number;
  canServe: boolean;
  /** Requests being served now. */
  active: number;
}

const kvId = 'models:serve';

async function countPlaced(deviceId: string, withChatgpt: boolean): Promise<number> {
  return (await listProviders()).filter(
    ({ kind, provider }) =>
      placedOn(kind, provider)?.deviceId === deviceId &&
      (withChatgpt || !isChatgptBrain(kind, provider)),
  ).length;
}

/** Whether this device runs models for the listener's other devices. */
export class ModelShare {
  state: ModelShareState = { enabled: true, placed: 0, canServe: false, active: 0 };
  private events = createEmitter<{ change: ModelShareState }>();
  /**
   * Set once the stored setting has been asked for or replaced, so later starts do not read it
   * again.
   */
  private restored = false;
  private deviceId?: string;
  private stopCount?: () => void;

  serving(): boolean {
    return this.state.enabled && this.state.canServe && this.state.placed > 0;
  }

  on(handler: (state: ModelShareState) => void): () => void {
    return this.events.on('change', handler);
  }

  start(deviceId: string, canServe: boolean, withChatgpt = false): void {
    this.set({ canServe });
    if (!this.restored) {
      this.restored = true;
      // Only a stored false changes anything. A missing record or a failed read leaves sharing on.
      getKv<boolean>(kvId).then(
        (record) => record?.value === false && this.set({ enabled: false }),
        () => {},
      );
    }
    // A repeated start for the same device keeps the running watch; another device id ends it and
    // begins a new one.
    if (this.stopCount && this.deviceId === deviceId) return;
    this.stopCount?.();
    this.deviceId = deviceId;
    this.stopCount = watchQuery(
      () => countPlaced(deviceId, withChatgpt),
      (placed) => this.set({ placed }),
    );
  }

  stop(): void {
    this.stopCount?.();
    this.stopCount = undefined;
    this.deviceId = undefined;
    // With nothing placed, serving() is false, while the listener's setting is kept.
    this.set({ placed: 0, active: 0 });
  }

  async setEnabled(enabled: boolean): Promise<void> {
    this.restored = true;
    // Written first: if this fails, the state still shows the old setting.
    await putKv(kvId, enabled);
    this.set({ enabled });
  }

  setActive(active: number): void {
    this.set({ active });
  }

  private set(patch: Partial<ModelShareState>): void {
    const next = { ...this.state, ...patch };
    // Spreading keeps the order of the keys, so equal states give equal text and no event goes
    // out.
    if (JSON.stringify(next) === JSON.stringify(this.state)) return;
    this.state = next;
    this.events.emit('change', next);
  }
}

export const modelShare = new ModelShare();
