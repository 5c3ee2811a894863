import type { LookupContext, LookupStatus, ToolArgs, ToolSpec } from '@/core/brains';
import type { ConnectionSettings, ToolPolicy } from '@/core/db';
import type { MemoryOutcome } from '@/core/memory';
import type { MusicHooks, NotionWrite, ServerAction, SongRequestResult } from '@/core/radio';

/** Where a host acts: a voice call, the chat, a call-in on air, or a note from the listener's AI app. */
export type TurnKind = 'call' | 'chat' | 'call-in' | 'ai-app';

/** What the listener's Google grant lets the hosts change. */
export interface ActionsStatus {
  calendarWrite?: boolean;
  tasks?: boolean;
}

/** The world as one turn finds it. */
export interface ToolEnv {
  turn: TurnKind;
  /** The account server can be reached. */
  online: boolean;
  signedIn: boolean;
  connections: ConnectionSettings;
  /** What the account server lets the hosts look up; absent when signed out, offline, or never read. */
  server?: LookupStatus['tools'];
  /** Absent as `server`; the permissions then count as given. */
  google?: ActionsStatus;
  music?: MusicHooks;
  ctx: LookupContext;
}

/** Why a tool can't be used now. */
export type OffReason =
  | 'switched-off'
  | 'not-connected'
  | 'missing-permission'
  | 'signed-out'
  | 'offline'
  | 'unavailable';

/** `fix` tells the listener how to turn a tool on, or why it is off, without a full stop. */
export type Availability = { ok: true } | { ok: false; reason: OffReason; fix: string };

export type ToolGroup =
  | 'Calendar'
  | 'Email'
  | 'Notion'
  | 'Web'
  | 'News'
  | 'Weather'
  | 'What you remember'
  | 'Your list'
  | 'Google Tasks'
  | 'Music'
  | 'Google Calendar'
  | 'Approvals';

/** One thing a host can do. */
export interface Tool extends ToolSpec {
  /** "Search the web": for the listener, and in the prompt. */
  title: string;
  group: ToolGroup;
  /**
   * "read" changes nothing; "app-write" changes the app's own records, at once, and can be undone;
   * "outside-write" changes another account, after the listener's yes.
   */
  kind: 'read' | 'app-write' | 'outside-write';
  /** Of outside writes. 2: only the listener sees the change; 3: other people do. */
  level?: 2 | 3;
  /** What the listener may choose, where the kind's own choices don't fit. */
  policies?: readonly ToolPolicy[];
  defaultPolicy?: ToolPolicy;
  /** May only be the very first call of a turn. */
  firstStepOnly?: boolean;
  /** Its spec is sent also when there are too many for one prompt. */
  core?: boolean;
  /** The listener's words for it. They find the tool, and tell whether the listener asked for it. */
  keywords?: readonly string[];
  /** What it reads was written by strangers: mail, web pages, invitations. */
  readsOutside?: true;
  available: (env: ToolEnv) => Availability | Promise<Availability>;
  run: (args: ToolArgs, ctx: ToolCallContext) => Promise<ToolResult>;
}

/** What all tools of one turn share. */
export interface TurnContext {
  env: ToolEnv;
  /** The listener's words of this turn, or the text of the AI app's note. */
  said: string;
  /** What the listener said lately, one utterance a line; it ends with `said`. */
  heard: string;
  startedAt: number;
  /** The actions that waited for a yes when the turn began. */
  waitingIds: readonly string[];
  /** What the tools did, in the order it happened. */
  effects: ToolEffect[];
  /**
   * How many questions may still be put to the listener in this turn. The calls of one step run
   * together, so a tool takes its place before it waits for anything, and gives it back when it
   * asks nothing after all.
   */
  questions: { left: number };
  signal?: AbortSignal;
}

/** What a running tool knows. */
export interface ToolCallContext extends TurnContext {
  /** The step of the tool loop, counted from 1. */
  step: number;
  /** A tool's result was read in this turn: what the brain says may not be the listener's idea any more. */
  seenResults: boolean;
  /**
   * The brain has read a stranger's text in this turn (a mail, a web page, an event's description).
   * From then on a tool does only what the listener's own words ask for; `policy` is never "auto"
   * for a change in another account.
   */
  seenOutside: boolean;
  /** Makes deferred tools available. */
  load: (names: readonly string[]) => void;
  policy: ToolPolicy;
}

export interface ToolResult {
  ok: boolean;
  /** For the brain: a text, or what becomes JSON. */
  content: unknown;
  /** What the listener reads of it: "Calendar: Friday, March 6 (2 events)". */
  what: string;
  effect?: ToolEffect | ToolEffect[];
  /** What the host says when its brain says nothing else. */
  said?: string;
  /** Whether that is all the listener asked for, where the tool can tell. */
  complete?: boolean;
}

/** A change of the app's own records that can be undone. */
export interface ChangeNote {
  id: string;
  what: string;
  at: number;
}

export type ToolEffect =
  | { kind: 'changed'; change: ChangeNote }
  | { kind: 'memory'; change: MemoryOutcome }
  | { kind: 'song'; request: SongRequestResult }
  | { kind: 'notion'; write: NotionWrite }
  /** Waits for the listener's yes. */
  | { kind: 'asked'; action: ServerAction }
  /** Was carried out; the action's status tells whether it worked. */
  | { kind: 'ran'; action: ServerAction }
  | { kind: 'cancelled'; action: ServerAction }
  /** `line` is said by the app in the host's voice; `fact` is what the hosts are told. */
  | { kind: 'said'; line: string; fact: string };

export interface OfferedTool {
  tool: Tool;
  source: string;
  policy: ToolPolicy;
}

export interface OffTool {
  tool: Tool;
  source: string;
  reason: OffReason;
  fix: string;
}

/** The tools of one turn. */
export interface ToolBox {
  env: ToolEnv;
  offered: OfferedTool[];
  off: OffTool[];
  get: (name: string) => OfferedTool | undefined;
}

export interface ToolSource {
  id: string;
  tools: (env: ToolEnv) => readonly Tool[] | Promise<readonly Tool[]>;
}

/** Which specs a turn sends to the brain, and which wait until it asks for them. */
export interface ToolSpecPlan {
  sent: ReadonlySet<string>;
  deferred: readonly OfferedTool[];
  /** Every tool that may be deferred, those the conversation has loaded before among them. */
  later: ReadonlySet<string>;
}

/** What the turn keeps of each tool call. */
export interface ToolCallRecord {
  name: string;
  ok: boolean;
  said?: string;
  /** The app speaks the outcome itself, word for word. */
  exact: boolean;
  /** The brain announced a further step. */
  more?: boolean;
  complete?: boolean;
}

/** The hosts' tools act only where the listener is there to say yes. */
export const isListenerTurn = (turn: TurnKind): boolean => turn !== 'ai-app';

/** A refusal is an ordinary result: the brain reads what to do instead. */
export const refusal = (error: string, what: string): ToolResult => ({
  ok: false,
  content: { error },
  what,
});
