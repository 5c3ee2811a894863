import { normalizeRunsOn } from '@/core/brains';
import type { Draft, SttProvider } from '@/core/db';
import type { SttPreset } from '@/core/voice';

/** `preset` is what a new engine started from; it isn't saved. */
export type SpeechDraft = Draft<SttProvider>;

export const speechDraftFromPreset = (preset: SttPreset): SpeechDraft => {
  const { id, name, kind, baseUrl, model } = preset;
  return { name, kind, baseUrl, model, apiKey: '', transport: 'device', preset: id };
};

/** Fails with what is missing. */
export function speechToSave({ preset, ...draft }: SpeechDraft): SpeechDraft {
  const baseUrl = draft.baseUrl?.trim() ?? '';
  if (draft.kind !== 'openai' && !baseUrl) throw new Error('Add the server address');
  return normalizeRunsOn('stt', {
    ...draft,
    name: draft.name.trim() || 'Speech to text',
    baseUrl,
    model: draft.model.trim(),
    transport: 'device',
  });
}

type Engine = Pick<SttProvider, 'kind' | 'baseUrl' | 'model'>;

/** Whether another device, which has only the saved record, would ask the same engine. */
export const sameSttEngine = (saved: Engine, edited: Engine): boolean =>
  saved.kind === edited.kind &&
  (saved.baseUrl ?? '').trim() === (edited.baseUrl ?? '').trim() &&
  (saved.model ?? '') === (edited.model ?? '');
