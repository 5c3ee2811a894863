/*
 * Gathers the phone's state for the settings cards and names the phone; a part that could not be
 * read stays undefined.
 */
import {
  type AnyAppTrack,
  type DeviceStatus,
  deviceStatus,
  nativeSpeech,
  otherAppsNowPlaying,
  speechPermission,
} from '@/core/platform';

export interface PhoneStatus {
  status?: DeviceStatus;
  mic?: Awaited<ReturnType<typeof speechPermission>>;
  voices?: { total: number; offline: number };
  /** What another app plays, where Tembrel may see it. */
  playing?: AnyAppTrack;
}

const nothing = () => undefined;

export async function loadPhoneStatus(): Promise<PhoneStatus> {
  // These three do not depend on each other and run together. A failed microphone or voice query
  // only blanks its own field.
  const [status, mic, voices] = await Promise.all([
    deviceStatus(),
    speechPermission().catch(nothing),
    nativeSpeech.voices().catch(nothing),
  ]);
  // Has to wait for the status, because the other app's track is asked for only with access.
  const playing = status?.anyAppAccess
    ? await otherAppsNowPlaying.nowPlaying().catch(nothing)
    : undefined;
  return {
    status,
    mic,
    voices: voices && { total: voices.length, offline: voices.filter(({ local }) => local).length },
    playing,
  };
}

export function phoneTitle(status: DeviceStatus | undefined, platform: string): string {
  if (!status) return platform === 'ios' ? 'iPhone' : 'This phone';
  const { manufacturer = '', model = '' } = status;
  // A model that already begins with its maker is not given it twice: "acme" with "Acme One" gives
  // "Acme One", while "acme" with "One" gives "acme One".
  const named = model.toLowerCase().startsWith(manufacturer.toLowerCase());
  return (named ? model : `${manufacturer} ${model}`).trim() || 'This phone';
}
