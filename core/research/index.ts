export type { CallInAnswer, Dossier, ResearchItem, ResearchKind, SourceLink } from './types';
