import type { Brain } from '@/core/db';

/** The brain cannot answer at all: there is none, or it is an AI app that only sends notes. */
export class NoModelError extends Error {
  override name = 'NoModelError';
}

/** A request with tools was refused for its tools: the same question may pass in another form. */
export class ToolRefusal extends Error {
  constructor(
    message: string,
    /** The one that refused, which may be the fallback. */
    public brain?: Brain,
  ) {
    super(message);
  }
}

/** This brain takes no tools. */
export class ToolsUnsupportedError extends ToolRefusal {
  override name = 'ToolsUnsupportedError';
}

/** The tool list is too large for this brain. */
export class TooManyToolsError extends ToolRefusal {
  override name = 'TooManyToolsError';
}

/** The time for an answer ran out before its next step. */
export class AgentTimeout extends Error {
  override name = 'AgentTimeout';
  override message = 'Out of time';
}
