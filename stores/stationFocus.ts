import { useEffect } from 'react';
import type { Time } from '@/core/db';
import { createStore } from '@/core/flow';
import { focusWords, getFocus, onFocusChange, type StationFocus } from '@/core/music';

export interface StationFocusState {
  /** By station id; null where the station plays everything. */
  byStation: Record<string, StationFocus | null>;
  /** The focus that ran out last, for the notice that says so. */
  ended?: { stationId: string; words: string; at: Time };
}

export const stationFocusStore = createStore<StationFocusState>(() => ({ byStation: {} }));

export const watchStationFocus = (): (() => void) =>
  onFocusChange(({ stationId, focus, why, was }) =>
    stationFocusStore.setState(({ byStation, ended }) => ({
      byStation: { ...byStation, [stationId]: focus ?? null },
      ended:
        why === 'ended' && was
          ? { stationId, words: focusWords(was), at: Date.now() }
          : focus
            ? undefined
            : ended,
    })),
  );

export const clearFocusEnded = (): void => stationFocusStore.setState({ ended: undefined });

export function useStationFocus(stationId: string | undefined): StationFocus | undefined {
  const known = stationFocusStore(({ byStation }) =>
    stationId ? byStation[stationId] : undefined,
  );
  useEffect(() => {
    if (!stationId || known !== undefined) return;
    void getFocus(stationId).then((focus) => {
      const { byStation } = stationFocusStore.getState();
      // A change that came while this was read is newer.
      if (stationId in byStation) return;
      stationFocusStore.setState({ byStation: { ...byStation, [stationId]: focus ?? null } });
    });
  }, [stationId, known]);
  return known ?? undefined;
}
