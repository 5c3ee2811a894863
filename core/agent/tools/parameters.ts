/*
 * Builds the JSON Schema object that tells a model which arguments a tool takes. A bare string
 * becomes a text property with that description, and `required` is left out when it would be
 * empty.
 */
import type { ToolSpec } from '@/core/brains';

type Parameter =
  | string
  | { type: string; description: string; enum?: readonly string[]; items?: { type: string } };

/** The parameters of a tool; a plain description stands for a text. */
export const textParameters = (
  properties: Record<string, Parameter>,
  required: string[] = [],
): ToolSpec['parameters'] => ({
  type: 'object',
  properties: Object.fromEntries(
    Object.entries(properties).map(([name, parameter]) => [
      name,
      typeof parameter === 'string' ? { type: 'string', description: parameter } : parameter,
    ]),
  ),
  ...(required.length > 0 && { required }),
});

export const oneOf = (values: readonly string[], description: string): Parameter => ({
  type: 'string',
  enum: values,
  description,
});
