import { createEmitter } from '@/core/flow';

export interface NotionChange {
  connected?: boolean;
  error?: string;
  code?: string;
  /** It came back by an app link. */
  link?: true;
}

export const notionEvents = createEmitter<{ change: NotionChange }>();
