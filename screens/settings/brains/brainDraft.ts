/*
 * Holds the rules for a brain while it is being edited: what a preset fills in, what has to be
 * there before saving, and when a loaded model list may replace the model. Nothing is stored here;
 * the functions return new values and leave their inputs as they are.
 */
import { type BrainPreset, normalizeRunsOn } from '@/core/brains';
import type { Brain, Draft } from '@/core/db';

export type BrainDraft = Draft<Brain>;

export const defaultTemperature = 0.9;

export function brainDraftFromPreset(preset: BrainPreset): BrainDraft {
  const { id, name, kind, defaultModel, baseUrl } = preset;
  const common = { name, kind, preset: id };
  if (kind === 'chatgpt') return { ...common, model: '', transport: 'server' };
  const thinking = { ...common, model: defaultModel, temperature: defaultTemperature };
  return kind === 'tembrel'
    ? { ...thinking, transport: 'server' }
    : { ...thinking, baseUrl, apiKey: '', transport: 'device' };
}

/** Fails with what is missing. */
export function brainToSave(
  draft: BrainDraft,
  { preset, deviceOnly }: { preset?: BrainPreset; deviceOnly?: boolean } = {},
): BrainDraft {
  const model = draft.model.trim();
  const baseUrl = draft.baseUrl?.trim();
  if (!model) throw new Error('Pick a model');
  // Blank addresses are trimmed first, so a single space fails here too.
  if (draft.kind === 'openai' && !baseUrl) throw new Error('Add the server address');
  return normalizeRunsOn('brain', {
    ...draft,
    name: draft.name.trim() || preset?.name || 'Brain',
    model,
    ...(baseUrl !== undefined && { baseUrl }),
    ...(deviceOnly && { transport: 'device' as const }),
  });
}

/** A model that the listener typed stays; one that only the preset named gives way. */
export function modelAfterLoading(
  model: string,
  found: readonly string[],
  defaultModel: string | undefined,
): string {
  // With llama3.2 as the default and a, b found, llama3.2 becomes a. An empty list has no first
  // entry, so the model stays.
  const unchosen = !model || (model === defaultModel && !found.includes(model));
  return (unchosen && found[0]) || model;
}
