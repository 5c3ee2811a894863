import { FormSection, runAction, type TabItem, Tabs } from '@/components';
import type { ThemeChoice } from '@/core/db';
import { settingsStore } from '@/stores';

const themes: TabItem<ThemeChoice>[] = [
  { value: 'dark', label: 'Dark', icon: 'moon' },
  { value: 'light', label: 'Light', icon: 'sun' },
  { value: 'system', label: 'System', icon: 'monitor' },
];

export function Appearance() {
  const theme = settingsStore(({ settings }) => settings.theme);
  const update = settingsStore((state) => state.update);
  return (
    <FormSection title="Theme" description="Dark suits late nights. System follows your device.">
      <Tabs
        variant="segmented"
        label="Theme"
        items={themes}
        value={theme}
        onChange={(theme) => void runAction(() => update({ theme }))}
      />
    </FormSection>
  );
}
