/*
 * Lists the brain presets as tiles, in groups by where the thinking happens. The local function
 * group draws one section from the shared preset list, and a pressed tile hands its preset to
 * onPick. Choosing leaves no mark here; the caller decides what comes next.
 */
import type { ReactElement } from 'react';
import { type IconName, Row } from '@/components';
import { type BrainPreset, brainPresets } from '@/core/brains';
import { useOnlineEdition } from '@/stores';
import { ChatGPTTile } from '../chatgptMark';

interface BrainPickerProps {
  /** Whether a ChatGPT plan can be used here. */
  withPlan: boolean;
  onPick(preset: BrainPreset): void;
}

/**
 * Local wins over the note, so a note on a local preset is not shown in its tile.
 */
const aboutPreset = ({ local, note }: BrainPreset) =>
  local ? 'No key needed' : (note ?? 'API key');

/**
 * Spread after the preset's own title and subtitle, so these texts win in the plan group.
 */
const planTexts = { title: 'Use your ChatGPT plan', subtitle: 'Plus or Pro. No API key.' };

/** The providers to start from. */
export function BrainPicker({ withPlan, onPick }: BrainPickerProps) {
  const online = useOnlineEdition();
  const group = (name: BrainPreset['group'], label: string, icon: IconName | ReactElement) => (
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
              {...(name === 'plan' && planTexts)}
              onClick={() => onPick(preset)}
            />
          ))}
      </div>
    </section>
  );
  // The cloud and local groups are always there; the other two depend on the edition and on
  // withPlan.
  return (
    <>
      {online && group('included', 'Included with Tembrel', 'sparkles')}
      {withPlan && group('plan', 'Your subscription', <ChatGPTTile />)}
      {group('cloud', 'Cloud (API key)', 'cloud')}
      {group('local', 'On your computer or network', 'hard-drive')}
    </>
  );
}
