import { listStations, removeStation, type Station, saveStation, watchQuery } from '@/core/db';
import { createStore } from '@/core/flow';
import { radioStore } from './radio';
import { settingsStore } from './settings';

export interface StationsState {
  stations: Station[];
  ready: boolean;
  save: typeof saveStation;
  remove: typeof removeStation;
}

export const stationsStore = createStore<StationsState>(() => ({
  stations: [],
  ready: false,
  save: saveStation,
  remove: removeStation,
}));

export const startStations = (): (() => void) =>
  watchQuery(listStations, (stations) => stationsStore.setState({ stations, ready: true }));

export const useStation = (id: string | undefined): Station | undefined =>
  stationsStore(({ stations }) => stations.find((station) => station.id === id));

/** The station on air, else the one the listener chose last. */
export function useTunedStationId(): string | undefined {
  const onAir = radioStore((radio) => (radio.onAir ? radio.stationId : undefined));
  const chosen = settingsStore(({ settings }) => settings.activeStationId);
  return onAir ?? chosen;
}

/** The tuned station; the first one where that station is gone. */
export function useCurrentStation(): Station | undefined {
  const tuned = useTunedStationId();
  return stationsStore(
    ({ stations }) => stations.find((station) => station.id === tuned) ?? stations[0],
  );
}
