export { stationChime } from './chime';
export type { Clip } from './clip';
export { deviceSpeechAvailable, deviceVoices, stopDeviceSpeech } from './deviceSpeech';
export { listVoices } from './listVoices';
export { playVoiceClip, playVoicePreview, previewHostVoice, stopVoicePreview } from './playClip';
export {
  findVoicePreset,
  serviceVoicePreset,
  type VoiceEntry,
  type VoicePreset,
  voicePresets,
} from './presets';
export { renderClip, withDeviceVoice } from './renderClip';
export { synthesizeSpeech, voiceInstructions } from './synthesize';
