/*
 * Lets the listener swap a provider for another one on a particular device. DeviceChoices draws
 * one select per device, this one first, and each DeviceChoice reads and writes its own entry in
 * the settings. An entry is found by device, then kind, then the id of the provider being
 * replaced.
 */
import { errorText, Hint, Select, toast } from '@/components';
import type { ModelProvider, ProviderKind } from '@/core/brains';
import { choiceNone, deviceVoiceId, setDeviceChoice } from '@/core/db';
import { devicesStore, settingsStore } from '@/stores';
import './deviceChoices.css';

/**
 * Translates a provider's kind into the key its entries are filed under; reading and saving must
 * both go through it.
 */
const entryKeys = { brain: 'brains', voice: 'voices', stt: 'stt' } as const;

interface ProviderChoice {
  kind: ProviderKind;
  provider: ModelProvider;
  /** Those that can take its place. */
  providers: readonly ModelProvider[];
}

/**
 * The provider itself comes first as "Use it" and is filtered out of the rest. For brain A with A
 * and B on hand, the list is "Use it", "Use B" and the scripted lines.
 */
function choiceOptions({ kind, provider, providers }: ProviderChoice) {
  return [
    { value: provider.id, label: 'Use it' },
    ...providers
      .filter(({ id }) => id !== provider.id)
      .map(({ id, name }) => ({ value: id, label: `Use ${name}` })),
    ...(kind === 'brain'
      ? [{ value: choiceNone, label: 'No AI here (short scripted lines)' }]
      : []),
    ...(kind === 'voice' ? [{ value: deviceVoiceId, label: "This device's own voice" }] : []),
  ];
}

interface DeviceChoiceProps extends ProviderChoice {
  deviceId: string;
  label: string;
}

/** What one device uses in place of a provider. */
export function DeviceChoice({ deviceId, label, ...choice }: DeviceChoiceProps) {
  const { kind, provider } = choice;
  const key = entryKeys[kind];
  // With no entry at any level the provider's own id is the value, which selects "Use it".
  const value = settingsStore(
    ({ settings }) => settings.deviceChoices?.[deviceId]?.[key]?.[provider.id] ?? provider.id,
  );
  const options = choiceOptions(choice);
  // A pick can outlive the provider it names. This option keeps the select's value among its
  // options; the array is built anew on each render, so the push doesn't pile up.
  if (!options.some((option) => option.value === value)) {
    options.push({ value, label: 'Use a deleted one' });
  }
  const change = async (value: string) => {
    try {
      // The new choices are built from the settings passed to the updater, not from those of the
      // last render.
      await settingsStore.getState().update(({ deviceChoices }) => ({
        deviceChoices: setDeviceChoice(deviceChoices, deviceId, {
          kind: key,
          from: provider.id,
          value,
        }),
      }));
    } catch (error) {
      toast.error('Could not save', errorText(error));
    }
  };
  return (
    <Select
      className="qn-device-choice"
      label={label}
      value={value}
      options={options}
      onChange={change}
    />
  );
}

/** The same for all of the listener's devices. */
export function DeviceChoices(choice: ProviderChoice) {
  const me = devicesStore((state) => state.me);
  const others = devicesStore((state) => state.devices);
  // Nothing is shown until this device is known and there is at least one other.
  if (!me || !others.length) return null;
  return (
    <fieldset className="qn-device-choices">
      <legend>On your devices</legend>
      {[me, ...others].map(({ id, name }) => (
        <DeviceChoice
          key={id}
          {...choice}
          deviceId={id}
          label={id === me.id ? `${name} (this device)` : name}
        />
      ))}
      <Hint>
        A host whose {choice.kind === 'voice' ? 'voice' : 'brain'} is {choice.provider.name} uses
        your pick on that device instead, always.
      </Hint>
    </fieldset>
  );
}
