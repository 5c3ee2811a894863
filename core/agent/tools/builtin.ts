import type { Tool } from '../types';
import { approvalTools } from './approvals';
import { calendarDay } from './calendarDay';
import { calendarWrites } from './calendarWrites';
import { googleTasks } from './googleTasks';
import { googleTaskWrites } from './googleTaskWrites';
import { inviteAnswer } from './inviteAnswer';
import { listAdd, listComplete, listDismiss, listEdit } from './listTools';
import { lookupTools } from './lookupTools';
import { memoryForget, memoryRemember } from './memoryTools';
import { musicSearch } from './musicSearch';
import { notionAdd } from './notionAdd';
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
  ...googleTaskWrites,
  ...calendarWrites,
  inviteAnswer,
  notionAdd,
  ...approvalTools,
];
