export { batches } from './batches';
export { breather } from './breather';
export { createEmitter, type Emitter } from './emitter';
export { runLimited, slots, slotsByHost } from './runLimited';
export { serial } from './serial';
export { abortable, eitherSignal, signalWithTimeout } from './signals';
export { createStore, useShallow } from './store';
export { nextTask, readyNow, sleep, withDoubt, withFallback } from './waiting';
