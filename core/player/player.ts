import { PlayerEngine } from './engine';

/** The app's one player. */
export const player = new PlayerEngine();
