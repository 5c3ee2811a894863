import { Desk } from '@/core/db';
import { storedBytes } from './storedFiles';

/** Looks through all stored files, beside the page. */
export const storedDesk = new Desk(
  { storedBytes },
  () => new Worker(new URL('./storedFiles.worker.ts', import.meta.url), { type: 'module' }),
);
