/*
 * Turns on the email segment in every station that lacks it, tells the listener, and reloads the
 * radio if it is on air. A failure is only logged, so the caller goes on as if all went well.
 */
import { toast } from '@/components';
import { listStations, saveStation } from '@/core/db';
import { loadRadio, radioStore } from '@/stores';

/** Has the hosts of all stations mention mail, for it was just connected. */
export async function enableEmailSegment(): Promise<void> {
  try {
    // A missing value counts as off. Stations that already mention mail are not saved again.
    const silent = (await listStations()).filter(({ segments }) => !segments.email);
    // All saves have to succeed before the message and the reload; one failure skips both.
    await Promise.all(
      silent.map((station) =>
        saveStation({ ...station, segments: { ...station.segments, email: true } }),
      ),
    );
    const [first] = silent;
    // Nothing was changed, so there is nothing to tell or reload.
    if (!first) return;
    const who = silent.length === 1 ? first.name : `${silent.length} stations`;
    toast.success(
      'Your hosts can mention new mail now',
      `Email is on for ${who}: who wrote and what it is about, and a message read when it matters or when you ask. Turn it off in a station's settings.`,
    );
    // Comes after the saves, so that the stations are stored before the radio reloads.
    if (radioStore.getState().onAir) await (await loadRadio()).reload();
  } catch (error) {
    console.warn('[tembrel] email on the stations', error);
  }
}
