import { isOnlyJson, parseJsonLoose } from '../replyText';
import { isObject, parseToolArgs } from '../toolCalls';
import type { ToolArgs, ToolSpec } from '../types';
import { isLookup } from './lookupSpecs';
import type { AgentOptions } from './types';

/** How a brain without tool calls is told to ask for tools. */
export function jsonModePrompt(
  specs: readonly ToolSpec[],
  answer: AgentOptions['answer'] = 'text',
): string {
  const hasKit = specs.some(({ name }) => !isLookup(name));
  const lines = specs.map(({ name, description, parameters }) => {
    const names = Object.keys(parameters.properties).map((key) => `"${key}": ...`);
    return `- ${name} {${names.join(', ')}}: ${description}`;
  });
  return [
    hasKit
      ? 'You can use tools before you answer (look things up, or do what the listener asks). TOOLS:'
      : 'You can look things up before you answer. LOOKUPS:',
    ...lines,
    'Reply with ONE JSON object and nothing else, either',
    `{"tool": "<${hasKit ? 'tool' : 'lookup'} name>", "args": {...}} to use one (you will get the result), or`,
    answer === 'json'
      ? '{"done": {...your answer object...}} when you know enough.'
      : '{"done": "your answer"} when you know enough.',
    hasKit
      ? 'Use only what you need, one tool at a time.'
      : 'Look up only what you need; at most a few lookups.',
  ].join('\n');
}

type AgentReply = { tool: string; args: ToolArgs } | { done: unknown };

/**
 * Reads a reply in the JSON form; brains also write the tool calls they were trained on. A reply that
 * may `quote` a stranger's text asks for a tool only when it is nothing but the call.
 */
export function parseAgentReply(text: string, { quotes = false } = {}): AgentReply {
  const reply = readReply(text);
  return quotes && 'tool' in reply && !isOnlyJson(text) ? { done: text.trim() } : reply;
}

function readReply(text: string): AgentReply {
  const reply = parseJsonLoose(text);
  if (!isObject(reply)) return { done: text.trim() };
  if (typeof reply.tool === 'string') {
    return { tool: reply.tool, args: isObject(reply.args) ? reply.args : {} };
  }
  const call = isObject(reply.function) ? reply.function : reply;
  const args = call.arguments ?? call.parameters;
  if (typeof call.name === 'string' && args !== undefined && !('done' in reply)) {
    return { tool: call.name, args: parseToolArgs(args) };
  }
  return { done: reply.done ?? reply.answer ?? reply };
}
