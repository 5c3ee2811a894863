/*
 * Finds out which speech recognizer can be used, and reads or requests the permission for it.
 * Inside the phone shell only the plug-in counts; elsewhere the browser's recognizer is looked
 * for.
 */
import { isDesktop, isNative, speechPlugin } from './shell';

/** The desktop shell has the browser's recognizer as an object, with no service behind it. */
const browserRecognizes = () =>
  !isDesktop && ('SpeechRecognition' in globalThis || 'webkitSpeechRecognition' in globalThis);

/**
 * A missing plug-in and a failing one both count as no recognizer, so callers need not catch
 * anything.
 */
async function phoneRecognizes(): Promise<boolean> {
  try {
    return (await speechPlugin?.available())?.available === true;
  } catch {
    return false;
  }
}

export async function speechRecognitionKind(): Promise<'native' | 'web' | 'none'> {
  if (isNative) return (await phoneRecognizes()) ? 'native' : 'none';
  return browserRecognizes() ? 'web' : 'none';
}

export async function speechPermission(): Promise<'granted' | 'denied' | 'prompt' | 'unsupported'> {
  // The browser's permission is not looked up here, so prompt is the answer wherever a recognizer
  // exists.
  if (!isNative) return browserRecognizes() ? 'prompt' : 'unsupported';
  if (!speechPlugin || !(await phoneRecognizes())) return 'unsupported';
  try {
    const { speechRecognition } = await speechPlugin.checkPermissions();
    return speechRecognition === 'prompt-with-rationale' ? 'prompt' : speechRecognition;
  } catch {
    return 'unsupported';
  }
}

export async function requestSpeechPermission(): Promise<boolean> {
  if (!isNative) return browserRecognizes();
  if (!speechPlugin) return false;
  if ((await speechPermission()) === 'granted') return true;
  return (await speechPlugin.requestPermissions()).speechRecognition === 'granted';
}
