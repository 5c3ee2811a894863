import { type IconName, Row } from '@/components';
import { type BrainPreset, brainPresets } from '@/core/brains';
import { useOnlineEdition } from '@/stores';

interface BrainPickerProps {
  onPick(preset: BrainPreset): void;
}

const aboutPreset = ({ local, note }: BrainPreset) =>
  local ? 'No key needed' : (note ?? 'API key');

/** The providers to start from. */
export function BrainPicker({ onPick }: BrainPickerProps) {
  const online = useOnlineEdition();
  const group = (name: BrainPreset['group'], label: string, icon: IconName) => (
    <section className="qn-provider-group">
      <h3>{label}</h3>
      <div className="qn-provider-tiles">
        {brainPresets
          .filter((preset) => preset.group === name)
          .map((preset) => (
            <Row
              key={preset.id}
              leading={icon}
              title={preset.name}
              subtitle={name === 'included' ? undefined : aboutPreset(preset)}
              onClick={() => onPick(preset)}
            />
          ))}
      </div>
    </section>
  );
  return (
    <>
      {online && group('included', 'Included with Tembrel', 'sparkles')}
      {group('cloud', 'Cloud (API key)', 'cloud')}
      {group('local', 'On your computer or network', 'hard-drive')}
    </>
  );
}
