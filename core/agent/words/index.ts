import type { ListItem } from '@/core/db';

/** A wall clock's date and time, in whichever zone it hangs. */
export interface WallTime {
  y: number;
  /** 1 to 12. */
  m: number;
  d: number;
  h: number;
  mi: number;
}

/** When and where the listener said it. */
export interface ParseContext {
  now: number;
  tz: string;
}

/** A time or some days, as the listener named them. */
export interface TimeWindow {
  allDay: boolean;
  /** Days (YYYY-MM-DD, `end` the day after the last) or ISO times with the zone's offset. */
  start: string;
  end: string;
  startMs: number;
  endMs: number;
  tz: string;
  /** "Friday, March 6, from noon to 1 PM": for a host to confirm. */
  spoken: string;
  /** What was guessed: "3 as 3 PM". */
  assumed: string[];
}

export type WhenProblem = 'bad_zone' | 'past' | 'not_understood' | 'too_long' | 'end_before_start';

export type When =
  { ok: true; when: TimeWindow } | { ok: false; reason: WhenProblem; message: string };

export interface DueDay {
  date: string;
  spoken: string;
}

export type ListCommand =
  | {
      op: 'add';
      what: string;
      kind: 'todo' | 'deadline' | 'bill';
      /** The listener named Google Tasks. */
      google: boolean;
      due?: string;
      dueAllDay?: boolean;
      remindAt?: number;
      spokenDue?: string;
    }
  | { op: 'done'; words: string };

export type ListMatch = { item?: ListItem; ambiguous?: ListItem[] };

export type InviteAnswer = 'accepted' | 'declined' | 'tentative';
export type Found<T> = { none: true } | { one: T } | { many: T[] };
export type Due =
  { due: string; dueAllDay: boolean; remindAt?: number; spoken: string } | { error: string };

/** Of a `ToolCallContext`. */
export interface Words {
  said: string;
  heard: string;
}

export declare const parseWhen: (
  said: string,
  context: ParseContext,
  options?: { defaultMinutes?: number },
) => When;
export declare const parseDueDay: (said: string, context: ParseContext) => DueDay | undefined;
export declare const isTimeZone: (zone: string) => boolean;
export declare const wallParts: (time: number, zone: string) => WallTime;
export declare const zoneOffsetMs: (time: number, zone: string) => number;
export declare const zonedTime: (wall: WallTime, zone: string) => number;
export declare const addDays: (wall: WallTime, n: number) => WallTime;
export declare const weekdayOf: (wall: WallTime) => number;
export declare const isoDay: (wall: WallTime) => string;
export declare const isoWithOffset: (time: number, zone: string) => string;
export declare const clockWords: (h: number, mi: number) => string;
/** With `year`: the year is told when it is another one. */
export declare const longDate: (wall: WallTime, year?: number) => string;
export declare const zoneLabel: (zone: string) => string;
export declare const zoneClock: (h: number, mi: number, zone: string) => string;
export declare const calendarZoneNote: (
  event: { start?: unknown; timeZone?: unknown; allDay?: boolean },
  calendarZone?: string,
) => string;

export declare const parseListCommand: (
  said: string,
  context: ParseContext,
) => ListCommand | undefined;
export declare const matchListItem: (words: string, items: readonly ListItem[]) => ListMatch;
export declare const listTokens: (text: string) => string[];

export declare const argText: (value: unknown, max?: number) => string;
export declare const matchWords: (text: string) => string[];
export declare const sharesWords: (text: string, heard: string, ratio?: number) => boolean;
export declare const saidMatches: (text: string, heard: string) => boolean;
export declare const mentionsAny: (title: string, words: string) => boolean;
export declare const isOnlyQuestion: (words: Pick<Words, 'said'>, title: string) => boolean;
export declare const titleFromSaid: (
  proposed: unknown,
  heard: string,
  kind: 'event' | 'task',
) => string | undefined;
export declare const stripWhen: (text: string) => string;
export declare const findByWords: <T>(
  words: string,
  items: readonly T[],
  idOf: (item: T) => string,
  textOf: (item: T) => string,
) => Found<T>;
export declare const inviteResponse: (words: string) => InviteAnswer | undefined;
export declare const inviteAnswerFromWords: (words: string) => InviteAnswer | undefined;
export declare const parseEventTime: (
  start: string,
  end: string | undefined,
  minutes: number | undefined,
  context: ParseContext,
) => When;
export declare const parseDue: (words: string, context: ParseContext) => Due;
/** What a refused tool answers, by reason. */
export declare const refusals: { notNamed: string; onlyQuestion: string; notTheirWords: string };
