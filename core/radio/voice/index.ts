export { stationChime } from './chime';
export {
  type DeviceVoiceEntry,
  deviceSpeechAvailable,
  deviceVoices,
  speakOnDevice,
  stopDeviceSpeech,
} from './deviceSpeech';
export { listVoices } from './listVoices';
export { playVoiceClip, playVoicePreview, previewHostVoice, stopVoicePreview } from './playClip';
export {
  defaultVoiceModels,
  findVoicePreset,
  kokoroVoiceEntry,
  openAiVoices,
  serviceVoicePreset,
  type VoiceEntry,
  type VoicePreset,
  voicePresets,
} from './presets';
export { renderClip, withDeviceVoice } from './renderClip';
export {
  LeadOnlyVoiceError,
  type SpeechOptions,
  synthesizeSpeech,
  voiceInstructions,
} from './synthesize';
export { encodeWav } from './wav';
