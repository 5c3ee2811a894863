/*
 * Picks the sentence a host says when a change can't be prepared. The order of the checks matters:
 * Notion's own wording comes first, then the two problems whose text depends on the service or the
 * server's message, then the fixed lines.
 */
import { outsideText } from '@/core/text';
import type { ActionProblem, ActionService } from './ready';

const lines: Partial<Record<ActionProblem, string>> = {
  reconnect:
    'I need one more permission for that. Reconnect Google in Settings, Connections to allow this.',
  offline: 'I can not reach Tembrel right now, so I can not do that.',
  'signed-out': 'Sign in to Tembrel and connect Google, then I can do that for you.',
  limit: 'I have done as much as I can for today, so not this one. Try again tomorrow.',
  'not-allowed': 'That is something I am not allowed to do. It stays with you.',
};
/**
 * For these, Notion too gets the fixed line; its other problems are worded in the Notion branch.
 */
const general: readonly ActionProblem[] = ['offline', 'signed-out', 'limit'];

/** Why a change can't even be prepared, as a host says it. */
export function problemLine(
  problem: ActionProblem,
  service: ActionService,
  serverMessage?: string,
): string {
  // The Notion sentence adds its own full stop, so "Page is full." must lose the one it has.
  const message = outsideText(serverMessage, 200).replace(/\.$/, '');
  if (service === 'notion' && !general.includes(problem)) {
    return message
      ? `I could not add that to Notion: ${message}.`
      : 'I could not add that to Notion just now, so nothing changed.';
  }
  // Notion has already returned by now, so what is not tasks is the calendar.
  if (problem === 'off') {
    const name = service === 'tasks' ? 'use my Google Tasks' : 'add to my calendar';
    return `I can do that once you turn on "Hosts can ${name}" in Settings, Connections, Google.`;
  }
  if (problem === 'invalid') {
    return message
      ? `I could not set that up: ${message}`
      : 'I could not set that up. Try saying it a different way.';
  }
  // `error` has no fixed line and ends up with the general one.
  return lines[problem] ?? 'Something went wrong, so nothing changed.';
}
