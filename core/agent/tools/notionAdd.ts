/*
 * Adds a to-do or a note to the listener's Notion page. The normal way is a proposal through
 * runOutsideWrite, which either asks the listener or runs at once; a direct write is the fallback
 * for a server that doesn't allow such proposals.
 */
import { writeToNotion } from '../actions';
import { isListenerTurn, refusal, type Tool, type ToolResult } from '../types';
import { argText, isOnlyQuestion, refusals, saidMatches } from '../words';
import { available, fixTexts, needsServer, unavailable } from './availability';
import { runOutsideWrite } from './outsideWrite';
import { oneOf, textParameters } from './parameters';

const tooOld = (error: string) => refusal(error, 'Notion (server too old)');

export const notionAdd: Tool = {
  name: 'notion_add',
  title: 'Add to Notion',
  group: 'Notion',
  kind: 'outside-write',
  level: 2,
  defaultPolicy: 'auto',
  keywords: ['notion', 'note', 'jot', 'write down', 'page'],
  description:
    "Add a to-do or a note to the Notion page the listener picked for the hosts. Use the listener's words.",
  parameters: textParameters(
    {
      kind: oneOf(['todo', 'note'], 'a to-do or a note'),
      text: "the to-do or the note, in the listener's words",
    },
    ['kind', 'text'],
  ),
  available(env) {
    const reachable = needsServer(env);
    if (!reachable.ok) return reachable;
    if (!env.server?.notionLinked) return unavailable('not-connected', fixTexts.notion);
    // Only an explicit false means switched off; a server that says nothing about writing counts
    // as able to.
    return env.server.notionWrite === false
      ? unavailable('switched-off', fixTexts.notionWrite)
      : available;
  },
  async run(args, ctx) {
    const { said, heard, env, policy } = ctx;
    const text = argText(args.text, 400);
    if (isOnlyQuestion({ said }, text)) {
      return refusal(refusals.onlyQuestion, 'Notion (a question)');
    }
    if (!saidMatches(text, heard)) return refusal(refusals.notTheirWords, 'Notion (not added)');
    // Anything but 'note' becomes a to-do, including a missing value.
    const kind = args.kind === 'note' ? 'note' : 'todo';
    // The callback runs only when the proposal comes back as 'not-allowed'. Since nothing was
    // asked, runOutsideWrite then gives the place among the questions back.
    return runOutsideWrite('notion.add', { kind, text }, ctx, async (): Promise<ToolResult> => {
      // An older server writes to Notion, but holds no proposals for it.
      if (policy !== 'auto') {
        return tooOld(
          'This Tembrel server cannot ask first for Notion notes yet: set "Add to Notion" to "Without asking", or update the server.',
        );
      }
      // Even with the policy on 'auto', only the listener's own turn may write without a question,
      // the same rule mayRunAtOnce applies to proposals.
      if (!isListenerTurn(env.turn)) {
        return tooOld(
          'This Tembrel server cannot ask first for Notion notes yet, and a note from an AI app never writes by itself. Nothing was added.',
        );
      }
      // Nothing is held for approval on this path: the write takes effect immediately, so both
      // checks above must stay before it.
      const write = await writeToNotion({ kind, text });
      if (!write.ok) {
        const error = `Not added to Notion: ${write.problem || 'it did not work'}.`;
        return refusal(error, 'Notion (not added)');
      }
      return {
        ok: true,
        content: { status: 'added', page: write.pageTitle, text },
        what: `Notion: added to ${write.pageTitle || 'the page'}`,
        effect: { kind: 'notion', write },
      };
    });
  },
};
