/*
 * Shows the weather switch from the saved connections and writes each flip back through
 * switchConnections.
 */
import { AccountCard, Toggle } from '@/components';
import { settingsStore } from '@/stores';
import { switchConnections } from '../changeConnections';

export function WeatherCard() {
  // Can be undefined; the toggle then shows as on, since only an explicit false counts as off.
  const weather = settingsStore(({ settings }) => settings.connections.weather);
  return (
    <AccountCard icon="cloud-sun" title="Weather" status="Open-Meteo, no account needed">
      <Toggle
        label="Weather on air"
        description="Uses the place in About me (or this device's location)."
        checked={weather?.enabled !== false}
        onChange={(enabled) => switchConnections(() => ({ weather: { enabled } }))}
      />
    </AccountCard>
  );
}
