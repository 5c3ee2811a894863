import type { Station } from '@/core/db';
import type { MemoryOutcome } from '@/core/memory';
import type { CallInAnswer } from '@/core/research';
import type { Effect, NotionWrite, QuickAnswerFacts, SongRequestResult } from './outcomes/types';
import type { BreakLine, BreakPacket, MusicHooks } from './types';

/** What came of the notes that the listener's AI app sent. */
export interface AppNotesOutcome {
  action?: Effect;
  notion?: NotionWrite;
}

/** What a host did with its tools for a listener who called in on air. */
export interface CallInOutcome {
  answer?: CallInAnswer;
  action?: Effect;
  request?: SongRequestResult;
  memory?: MemoryOutcome;
  notion?: NotionWrite;
}

export interface CallCommand {
  said: string;
  origin: 'call-in' | 'ai-app';
  ref?: string;
  now?: number;
  signal?: AbortSignal;
}

/** What the radio asks of the hosts' agent, which is built on the radio and fills this at start. */
export interface AgentPorts {
  clearQuickCards: () => void;
  showQuickCards: (line: BreakLine) => Promise<void>;
  finishQuickCardLine: (line: BreakLine) => void;
  finishQuickCardBreak: (aborted: boolean) => void;
  quickAnswerFacts: (now: number) => QuickAnswerFacts;
  consumeQuickAnswers: (ids: readonly string[]) => void;

  /** Runs before a break between songs. */
  aiAppInbox: (station: Station, now: number) => Promise<AppNotesOutcome | undefined>;
  /** Nothing without a host who has a brain. */
  answerCallIn: (
    station: Station,
    said: string,
    options: { music?: MusicHooks; signal?: AbortSignal; onLookup?: () => void },
  ) => Promise<CallInOutcome | undefined>;
  notionFromCall: (
    words: string,
    station: Station,
    signal?: AbortSignal,
  ) => Promise<NotionWrite | undefined>;
  handleCallCommand: (command: CallCommand) => Promise<Effect | undefined>;
  /** A break with the app's question has aired: from now on the listener's yes means that. */
  questionHeard: (action: Effect) => Promise<void>;

  /** Fills Your list from the mail and calendar that a break has read. */
  refreshList: (read: Pick<BreakPacket, 'calendar' | 'email'>, now: number) => Promise<unknown>;
  /** Sends the day's recap when it is due. */
  sendNotionRecap: (station: Station, now: number) => Promise<unknown>;
}

const nothing = async () => undefined;

export const agentPorts: AgentPorts = {
  clearQuickCards: () => {},
  showQuickCards: nothing,
  finishQuickCardLine: () => {},
  finishQuickCardBreak: () => {},
  quickAnswerFacts: () => ({ lines: [], ids: [], spoken: [] }),
  consumeQuickAnswers: () => {},
  aiAppInbox: nothing,
  answerCallIn: nothing,
  notionFromCall: nothing,
  handleCallCommand: nothing,
  questionHeard: nothing,
  refreshList: nothing,
  sendNotionRecap: nothing,
};
