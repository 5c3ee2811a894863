export { stationChime } from './chime';
export type { Clip } from './clip';
export { deviceSpeechAvailable, deviceVoices, stopDeviceSpeech } from './deviceSpeech';
export { chooseEars, hasPhoneRecognizer, sttEarsKey } from './ears/chooseEars';
export { makeEars } from './ears/makeEars';
export { RecordedEars } from './ears/recordedEars';
export { findSttPreset, type SttPreset, sttPresets } from './ears/sttPresets';
export { sttModel, transcribe } from './ears/transcribe';
export { type Ears, type ListenRequest, MicBlocked, NoSpeech } from './ears/types';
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
export { isElevenLabs, synthesizeSpeech, voiceInstructions } from './synthesize';
export { encodeWav } from './wav';
