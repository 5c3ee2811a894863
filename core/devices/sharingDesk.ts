import { Desk } from '@/core/db';
import { sharingWork } from './sharingWork';

/** Covers are drawn by a worker on its own thread, one after the other. */
const maxWorkers = 3;

/** Makes what this device gives to others, beside the page that the listener uses. */
export const sharingDesk = new Desk(
  sharingWork,
  () => new Worker(new URL('./sharing.worker.ts', import.meta.url), { type: 'module' }),
  maxWorkers,
);
