import type { BreakRecord, Host, SegmentKey, SongSummary, Station, Track } from '@/core/db';
import type { ContextPacket, ListPacket, MemoryOutcome, MemoryPacket } from '@/core/memory';
import type { CallInAnswer, Dossier } from '@/core/research';
import type { Clip } from '@/core/voice';
import type {
  Effect,
  FocusOutcome,
  NotionWrite,
  QuickAnswerFacts,
  SongRequestResult,
} from './outcomes/types';
import type { ShowBrief } from './showMemory/types';

export type { Clip } from '@/core/voice';

export type BreakKind = 'regular' | 'opening' | 'stream' | 'callin' | 'headsup';

/** What hosts talk about: the station's segments, and what comes in by itself. */
export type Segment = SegmentKey | 'inbox' | 'headsUp';

export interface BreakItem {
  segment: Segment;
  /** Names the one thing covered, such as "calendar:<event id>": it keeps the thing from coming back. */
  key: string;
}

export interface BreakPlan {
  kind: BreakKind;
  /** The segments of `items`, in their order. */
  topics: Segment[];
  items: BreakItem[];
  lines: number;
  /** Names the song that just played. */
  outro: boolean;
  /** The last line leads into the next song. */
  intro: boolean;
  /** 0 (music) to 4 (the listener's day). */
  mix: number;
  /** The run through the listener's day at the top of the hour. */
  rundown?: true;
  callIn?: string;
  request?: SongRequestResult;
  requestFrom?: 'call' | 'app';
  notion?: NotionWrite;
  followUp?: Pick<CallInAnswer, 'answer' | 'found'>;
  memory?: MemoryOutcome;
  action?: Effect;
  focus?: FocusOutcome;
}

/** How a host may mark a line, so that the show goes on from it: "[show:ask]". */
export type ShowCue = 'ask' | 'detail' | 'occasion' | 'promise' | 'reply' | 'recall';

/** A line of a break. Only the host and the text are stored. */
export interface BreakLine {
  hostId: string;
  text: string;
  /** Your list items it brings up, and those of them it asks the listener about. */
  items?: string[];
  asks?: string[];
  showCue?: ShowCue;
  /** It also answered an open question of the show, while its cue says something else. */
  answered?: boolean;
  /** The remembered question that it answers. */
  answersThread?: string;
  /** The host a question is put to. */
  addressedTo?: string;
  /** A question left for a later break. */
  deferred?: boolean;
  /** The app says it itself, after the hosts: it never leads into the song, and never changes. */
  fromApp?: true;
}

/** The context packet with what break preparation adds to it. */
export interface BreakPacket extends ContextPacket {
  dossiers?: Dossier[];
  /** By inbox item id. */
  inboxAnswers?: Record<string, CallInAnswer>;
  memory?: MemoryPacket;
  showBrief?: ShowBrief;
  tracker?: ListPacket;
  listAnswers?: QuickAnswerFacts;
}

/** Words that are true only at one moment, such as "in ten minutes". */
export interface RelativePhrase {
  phrase: string;
  at: number;
  /** It looks back: "ten minutes ago". */
  past?: true;
  /** Of "starts right now": the verb as written. */
  verb?: string;
  /** `at` comes from the calendar or a reminder, so the clock time can be said. */
  exact?: true;
}

/** The line that says what time it is. */
export interface TimeLine {
  index: number;
  /** With one "{TIME}". */
  template: string;
  /** Without any time; may be empty. */
  plain: string;
  rel: RelativePhrase[];
}

export interface RelativeLine {
  rel: RelativePhrase[];
  /** Worded so that it holds at any time. */
  safe: string;
  safeClip: Promise<Clip>;
}

/** Who writes a break: the templates, one brain for all of it, or each host's brain in turn. */
export type WriteMode = 'builtin' | 'script' | 'turns';

export interface BreakRequest {
  station: Station;
  kind: BreakKind;
  /** What the listener said. */
  callIn?: string;
  songBefore?: Track | SongSummary;
  songAfter?: Track | SongSummary;
  upcoming?: readonly Track[];
  request?: SongRequestResult;
  focus?: FocusOutcome;
  notion?: NotionWrite;
  memory?: MemoryOutcome;
  action?: Effect;
  /** Given when the caller answered the listener's question already. */
  answer?: CallInAnswer;
  /** When the break must be ready. */
  deadline?: number;
  /** When it is expected on air; everything in it is told as of this moment. */
  airAt?: number;
  signal?: AbortSignal;
  /** The break on air now, if any. */
  airing?: BreakRecord;
  onLookup?: () => void;
  onStage?: (stage: 'context' | 'writing' | 'voicing') => void;
}

/** Which parts of a break a fallback replaced. */
export interface StandInParts {
  brain?: true;
  voice?: true;
}

export interface PreparedBreak {
  station: Station;
  /** The first leads. */
  hosts: Host[];
  plan: BreakPlan;
  /** Empty for the breaks the director builds itself. */
  packet: Partial<BreakPacket>;
  lines: BreakLine[];
  airAt: number;
  timeLine?: TimeLine;
  /** One for each line; none of them rejects. */
  clips: Promise<Clip>[];
  mode: WriteMode;
  songBefore?: SongSummary;
  songAfter?: SongSummary;
  tookMs: number;
  writeMs?: number;
  /** Why a fallback stood in, with the error's code. */
  standIn?: string;
  standInFor?: StandInParts;
  standInCode?: string;
  /** By line index: the lines with words that are true only at one moment. */
  relative?: Map<number, RelativeLine>;
}

export interface Notice {
  notice?: string;
  noticeLink?: { label: string; url: string };
}

export interface RadioState extends Notice {
  onAir: boolean;
  /** The station last started; kept after a stop. */
  stationId?: string;
  phase: 'off' | 'music' | 'preparing' | 'talking';
  /** Songs until the next break: 1 is after the current song, 0 off air. */
  nextBreakIn: number;
  speakingHostId?: string;
  caption?: string;
  script?: BreakLine[];
  lineIndex?: number;
  lastBreak?: BreakRecord;
}

export interface RadioEvents {
  state: RadioState;
  /** A line starts playing. */
  line: BreakLine;
  /** A break was recorded. */
  break: BreakRecord;
}

/** How tools, calls and chats queue songs. */
export interface MusicHooks {
  /** True, or why not. */
  canQueue: () => true | string;
  /** The songs of one `wish` play in the order they were queued. */
  queue: (query: string, trackId?: string, wish?: object) => Promise<SongRequestResult | undefined>;
}
