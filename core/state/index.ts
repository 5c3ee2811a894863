export { createEmitter, type Emitter } from './emitter';
export { createStore, useShallow } from './store';
