import type { NamedLink } from '@/core/headsup';

export type ResearchKind = 'calendar' | 'email' | 'news';

/** What the hosts know about one item of the listener's day. */
export interface Dossier {
  /** "calendar:<event id>", "email:<mail id>" or a headline's id. */
  key: string;
  /** Changes when the item changes. */
  version: string;
  kind: ResearchKind;
  title: string;
  about: string;
  /** No source said a word: `about` only fills its line on the screen. */
  bare?: true;
  who?: string[];
  prepare?: string[];
  links?: NamedLink[];
  questions?: string[];
  /** Where the facts came from. */
  sources: string[];
  by: 'scripted' | 'ai';
  at: number;
  hostName?: string;
  brainName?: string;
  ms?: number;
  steps?: number;
}

/** An item worth knowing more about before the hosts talk of it. */
export interface ResearchItem extends Pick<Dossier, 'key' | 'version' | 'kind' | 'title'> {
  /** As JSON. */
  known: string;
  priority: number;
  /** Stands in until a brain has written a dossier. */
  scripted: Dossier;
}

export interface CallInAnswer {
  question: string;
  answer: string;
  /** The answer has the fact asked for. */
  found: boolean;
  sources: string[];
  by: 'scripted' | 'ai';
  ms: number;
  /** How many lookups it took. */
  lookups: number;
}
