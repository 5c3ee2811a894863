import type { Tool } from '../types';
import { calendarDay } from './calendarDay';
import { googleTasks } from './googleTasks';
import { listAdd, listComplete, listDismiss, listEdit } from './listTools';
import { lookupTools } from './lookupTools';
import { memoryForget, memoryRemember } from './memoryTools';
import { musicSearch } from './musicSearch';
import { playSong } from './playSong';
import { undoChange } from './undoChange';

/** Tembrel's own tools, in the order in which the hosts and the settings list them. */
export const builtinTools: readonly Tool[] = [
  ...lookupTools,
  calendarDay,
  googleTasks,
  musicSearch,
  listAdd,
  listComplete,
  listDismiss,
  listEdit,
  memoryRemember,
  memoryForget,
  playSong,
  undoChange,
];
