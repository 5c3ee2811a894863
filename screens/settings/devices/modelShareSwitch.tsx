/*
 * A switch that lends this device's models to the listener's others, with a live line on what runs
 * here and who is being answered.
 */
import { Toggle, toast } from '@/components';
import { modelShare, useModelState } from '@/core/brains';
import { isDesktop } from '@/core/platform';
import { devicesErrorText } from './deviceTexts';

const place = isDesktop ? 'computer' : 'phone';

/** Lends the models that are set to run on this device. */
export function ModelShareSwitch() {
  // The switch keeps no state of its own: it shows what the store says.
  const { canServe, enabled, placed, active } = useModelState(({ share }) => share);
  if (!canServe) return null;
  // A failure is caught here and told in a toast, so the promise that the toggle drops never
  // rejects.
  const change = (on: boolean) =>
    modelShare
      .setEnabled(on)
      .catch((error) => toast.error('Could not change it', devicesErrorText(error)));
  const runs =
    placed > 0
      ? `${placed} ${placed === 1 ? 'model runs' : 'models run'} on this ${place}`
      : `Nothing is set to run on this ${place} yet. Pick "Runs on" for a model in Settings, Brains or Voices.`;
  // With nobody being answered this is false, which React draws as nothing. One request reads
  // "another device", and from two on the number is given.
  const answering =
    active > 0 && ` · Answering ${active === 1 ? 'another device' : `${active} requests`} now`;
  return (
    <div>
      <Toggle
        label={`Let my other devices use the models on this ${place}`}
        description={`Brains, voices and speech to text set to run on this ${place} work on your other devices too, also away from home, while Tembrel is open here. End-to-end encrypted.`}
        checked={enabled}
        onChange={(on) => void change(on)}
      />
      {enabled && (
        <p className="qn-devices__live" aria-live="polite">
          {runs}
          {answering}
        </p>
      )}
    </div>
  );
}
