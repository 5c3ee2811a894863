import { Select, type SelectOption } from '@/components';
import { brainOptions, type ModelProvider, type ProviderKind, placedOn } from '@/core/brains';
import type { Brain } from '@/core/db';
import { devicesStore, knownDeviceName } from '@/stores';

interface FallbackPickerProps<P extends ModelProvider> {
  kind: ProviderKind;
  /** As edited. */
  provider: P;
  providers: readonly P[];
  /**
   * Gets undefined when the first option, no fallback, is picked.
   */
  onChange(id: string | undefined): void;
}

const nothingPicked: Record<ProviderKind, string> = {
  brain: 'Hosts read short scripted lines',
  voice: "Each device's own voice",
  stt: "Each device's own speech recognition, or typing",
};

/** What takes over while the device that runs a provider can't be reached. */
export function FallbackPicker<P extends ModelProvider>({
  kind,
  provider,
  providers,
  onChange,
}: FallbackPickerProps<P>) {
  const deviceId = placedOn(kind, provider)?.deviceId;
  // Called before the early return because hooks must run in the same order on every render; hence
  // the check of deviceId inside the selector.
  const device = devicesStore((state) => deviceId && knownDeviceName(state, deviceId));
  if (!deviceId) return null;

  const name = device || 'that device';
  // Whatever runs on the same device is out of reach at the same moment. If a desktop runs A and B
  // while C runs elsewhere, A is offered only C. Providers placed on no device stay in.
  const elsewhere = providers.filter(
    (other) => other.id !== provider.id && placedOn(kind, other)?.deviceId !== deviceId,
  );
  // Only brains can come with pickedWhy, a reason why the picked one won't do, which then replaces
  // the usual hint.
  const { options, pickedWhy }: { options: SelectOption[]; pickedWhy?: string } =
    kind === 'brain'
      ? brainOptions(elsewhere as readonly ModelProvider[] as readonly Brain[], provider.fallbackId)
      : { options: elsewhere.map(({ id, name }) => ({ value: id, label: `Use ${name}` })) };
  return (
    <Select
      label={`When ${name} can't be reached`}
      value={provider.fallbackId ?? ''}
      options={[{ value: '', label: nothingPicked[kind] }, ...options]}
      hint={
        pickedWhy
          ? `${pickedWhy}, so the hosts read short scripted lines while ${name} is off. Pick another one, or fix that first.`
          : `Every device uses this while ${name} is off or Tembrel is closed there.`
      }
      onChange={(id) => onChange(id || undefined)}
    />
  );
}
