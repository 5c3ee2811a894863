/*
 * Lets the user pick what each device listens with. One select serves both this device and the
 * others, and differs only in where it gets its choice and where it saves. A linked device is
 * saved under its id in the settings, an unlinked one in local storage by key. The default is
 * saved as no choice at all.
 */
import { errorText, Hint, Select, toast } from '@/components';
import { chosenEars, putKv, setDeviceChoice } from '@/core/db';
import { sttEarsKey } from '@/core/voice';
import {
  devicesStore,
  providersStore,
  settingsStore,
  useEarsChoice,
  useMyDeviceId,
} from '@/stores';
import { type EarsPlatform, earsOptions } from './earsOptions';
import '../placement/deviceChoices.css';

interface EarsSelectProps {
  /** None for this device while it isn't linked. */
  deviceId?: string;
  platform: EarsPlatform;
  /** Whether the device understands speech by itself. */
  recognizer: boolean;
  /**
   * The value of an option. If it is missing, or names an engine that is no longer in the list,
   * the select shows the default.
   */
  choice?: string;
  label: string;
  hint?: string;
  compact?: boolean;
}

/**
 * An undefined value clears the choice. The key-value entry has no delete here, so clearing writes
 * an empty string over it.
 */
async function store(deviceId: string | undefined, value: string | undefined): Promise<void> {
  if (!deviceId) {
    await putKv(sttEarsKey, value ?? '');
    return;
  }
  // The new choices are computed from the settings that update passes in, not from a copy taken at
  // render time.
  await settingsStore.getState().update(({ deviceChoices }) => ({
    deviceChoices: setDeviceChoice(deviceChoices, deviceId, { kind: 'ears', value }),
  }));
}

/**
 * Nothing is kept in local state: the select shows what is stored, so a failed save leaves the old
 * choice on display next to the error toast.
 */
function EarsSelect({
  deviceId,
  platform,
  recognizer,
  choice,
  label,
  hint,
  compact,
}: EarsSelectProps) {
  const providers = providersStore((state) => state.stt);
  const device = { id: deviceId, platform, recognizer };
  const { options, usual } = earsOptions(providers, device, { compact });
  const change = async (value: string) => {
    try {
      // Without a choice the device goes on with what fits best when engines come and go.
      await store(deviceId, value === usual ? undefined : value);
    } catch (error) {
      toast.error('Could not save', errorText(error));
    }
  };
  return (
    <Select
      className={compact ? 'qn-device-choice' : undefined}
      label={label}
      hint={hint}
      value={options.find(({ value }) => value === choice)?.value ?? usual}
      options={options}
      onChange={change}
    />
  );
}

/**
 * While this device isn't linked its id is undefined, which sends the choice to the key-value
 * entry instead of the settings.
 */
export function ThisDeviceEars({ recognizer }: { recognizer: boolean }) {
  const choice = useEarsChoice();
  return (
    <EarsSelect
      deviceId={useMyDeviceId()}
      platform="this"
      recognizer={recognizer}
      choice={choice}
      label="On this device listen with"
      hint={
        recognizer
          ? 'Used when you call the station. An engine of your own can be more accurate than the built-in recognition.'
          : 'Used when you call the station. Without speech to text you type your side of the call.'
      }
    />
  );
}

/**
 * Draws nothing when there are no other devices. Whether one of them recognizes speech isn't asked
 * but assumed from its platform: all but desktop do. A choice made here is written to the shared
 * settings under that device's id.
 */
export function OtherDevicesEars() {
  const others = devicesStore(({ devices }) => devices);
  const choices = settingsStore(({ settings }) => settings.deviceChoices);
  if (!others.length) return null;
  return (
    <fieldset className="qn-device-choices">
      <legend>On your other devices</legend>
      {others.map(({ id, name, platform }) => (
        <EarsSelect
          key={id}
          compact
          deviceId={id}
          platform={platform}
          recognizer={platform !== 'desktop'}
          choice={chosenEars(choices, id)}
          label={name}
        />
      ))}
      <Hint>
        Each device listens with its pick on calls. The desktop app has no speech recognition of its
        own.
      </Hint>
    </fieldset>
  );
}
