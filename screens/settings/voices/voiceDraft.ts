/*
 * Makes an editable draft from a preset and turns it back into something that can be saved, with
 * texts trimmed and the address checked.
 */
import { normalizeRunsOn } from '@/core/brains';
import type { Draft, VoiceProvider } from '@/core/db';
import type { VoicePreset } from '@/core/voice';

/** `preset` is what a new engine started from; it isn't saved. */
export type VoiceDraft = Draft<VoiceProvider>;

export function voiceDraftFromPreset(preset: VoicePreset): VoiceDraft {
  const { id, name, kind, baseUrl, model } = preset;
  // The service runs on the server and takes no address or key, so its draft leaves both out.
  return kind === 'tembrel'
    ? { name, kind, model: '', transport: 'server', preset: id }
    : { name, kind, baseUrl, model, apiKey: '', transport: 'device', preset: id };
}

/** Fails with what is missing. */
export function voiceToSave(
  { preset, ...draft }: VoiceDraft,
  { deviceOnly }: { deviceOnly?: boolean } = {},
): VoiceDraft {
  const baseUrl = draft.baseUrl?.trim();
  if (draft.kind === 'openai-compatible' && !baseUrl) throw new Error('Add the server address');
  // The device transport comes last so that it overrides the draft's own before normalizeRunsOn
  // sees it.
  return normalizeRunsOn('voice', {
    ...draft,
    name: draft.name.trim() || 'Voice',
    ...(baseUrl !== undefined && { baseUrl }),
    ...(deviceOnly && { transport: 'device' as const }),
  });
}
