import { errorContent } from './tools/toolText';
import type { LookupContext, LookupResult } from './tools/types';
import type { ToolArgs } from './types';

/** What later rooms do for this one; start-up fills it. */
export const brainsPorts = {
  /** Lookups read calendars, memory and the listener's list, which this room does not know. */
  runLookup: async (
    name: string,
    _args: ToolArgs,
    _ctx: LookupContext,
    _signal?: AbortSignal,
  ): Promise<LookupResult> => ({
    ok: false,
    content: errorContent(`There is no lookup called ${name}.`),
    what: name,
  }),
};
