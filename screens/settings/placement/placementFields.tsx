import { type ModelProvider, type ProviderKind, placedOn } from '@/core/brains';
import { ConnectFromField } from '../providerFields';
import { DeviceChoices } from './deviceChoices';
import { FallbackPicker } from './fallbackPicker';
import { RunsOnField } from './runsOnField';

interface PlacementFieldsProps<P extends ModelProvider> {
  kind: ProviderKind;
  /** As edited. */
  provider: P;
  saved?: P;
  /** All that can stand in. */
  providers: readonly P[];
  /** The Tembrel service can't reach the address. */
  deviceOnly: boolean;
  onChange(patch: Pick<Partial<P>, 'runsOn' | 'fallbackId' | 'transport'>): void;
}

/** Where a provider runs and who calls it, as far as there is something to decide. */
export function PlacementFields<P extends ModelProvider>({
  kind,
  provider,
  saved,
  providers,
  deviceOnly,
  onChange,
}: PlacementFieldsProps<P>) {
  const hasAddress = provider.kind !== 'tembrel' && provider.kind !== 'chatgpt';
  return (
    <>
      <RunsOnField kind={kind} provider={provider} onChange={(runsOn) => onChange({ runsOn })} />
      <FallbackPicker
        kind={kind}
        provider={provider}
        providers={providers}
        onChange={(fallbackId) => onChange({ fallbackId })}
      />
      {hasAddress && !placedOn(kind, provider) && (
        <ConnectFromField
          value={provider.transport}
          deviceOnly={deviceOnly}
          onChange={(transport) => onChange({ transport })}
        />
      )}
      {hasAddress && saved && <DeviceChoices kind={kind} provider={saved} providers={providers} />}
    </>
  );
}
