import type { Brain } from '@/core/db';

/** The brain cannot answer at all: there is none, or it is an AI app that only sends notes. */
export class NoModelError extends Error {
  override name = 'NoModelError';
}

/** This brain takes no tools. `brain` is the one that refused, which may be the fallback. */
export class ToolsUnsupportedError extends Error {
  override name = 'ToolsUnsupportedError';
  constructor(
    message: string,
    public brain?: Brain,
  ) {
    super(message);
  }
}

/** The tool list is too large for this brain. */
export class TooManyToolsError extends Error {
  override name = 'TooManyToolsError';
  constructor(
    message: string,
    public brain?: Brain,
  ) {
    super(message);
  }
}

/** The time for an answer ran out before its next step. */
export class AgentTimeout extends Error {
  override name = 'AgentTimeout';
  constructor(message = 'Out of time') {
    super(message);
  }
}
