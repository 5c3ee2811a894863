import {
  type AppSettings,
  defaultSettings,
  getSettings,
  saveSettings,
  watchQuery,
} from '@/core/db';
import { createStore } from '@/core/flow';

export interface SettingsState {
  settings: AppSettings;
  /** False while `settings` are only the defaults. */
  ready: boolean;
  /** Takes the changed fields, or a function that makes them from the stored settings. */
  update: typeof saveSettings;
}

export const settingsStore = createStore<SettingsState>(() => ({
  settings: defaultSettings(),
  ready: false,
  update: saveSettings,
}));

export const startSettings = (): (() => void) =>
  watchQuery(getSettings, (settings) => settingsStore.setState({ settings, ready: true }));
