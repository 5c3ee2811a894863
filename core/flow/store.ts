import { create } from 'zustand';

/** A small store that is also a hook; the state is replaced, never changed in place. */
export const createStore = <State>(init: () => State) => create<State>()(init);

/** Around a selector that builds an object or list: without it the component would draw for ever. */
export { useShallow } from 'zustand/react/shallow';
