type Handler<Payload> = (payload: Payload) => void;

/** An event without a payload, or with one that may be missing, is emitted by its name alone. */
type PayloadArgs<Payload> = undefined extends Payload ? [payload?: Payload] : [payload: Payload];

export interface Emitter<Events> {
  /** Returns the function that ends the subscription. */
  on<Name extends keyof Events>(name: Name, handler: Handler<Events[Name]>): () => void;
  off<Name extends keyof Events>(name: Name, handler: Handler<Events[Name]>): void;
  emit<Name extends keyof Events>(name: Name, ...payload: PayloadArgs<Events[Name]>): void;
}

export function createEmitter<Events>(): Emitter<Events> {
  const handlers: { [Name in keyof Events]?: Set<Handler<Events[Name]>> } = {};
  return {
    on(name, handler) {
      const set = handlers[name] ?? new Set();
      handlers[name] = set.add(handler);
      return () => void set.delete(handler);
    },
    off(name, handler) {
      handlers[name]?.delete(handler);
    },
    emit(name, ...[payload]) {
      for (const handler of [...(handlers[name] ?? [])]) {
        try {
          handler(payload as Events[typeof name]);
        } catch (error) {
          console.error(`[tembrel] ${String(name)} handler failed`, error);
        }
      }
    },
  };
}
