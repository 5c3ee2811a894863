/*
 * Adds or edits a voice engine in one sheet with two steps. Without a draft it lists presets;
 * picking one creates the draft, and the same sheet then shows the form. The draft is the single
 * source of what is edited: fields send patches that are merged into it, and `edited` is derived
 * from it on each render for the fields and the trial. Nothing reaches the store until saving,
 * which goes through voiceToSave.
 */
import { useState } from 'react';
import { FormGrid, Row, type RowProps, TextField, toast } from '@/components';
import { effectiveRunsOn } from '@/core/brains';
import type { VoiceProvider } from '@/core/db';
import { findVoicePreset, serviceVoicePreset, type VoicePreset, voicePresets } from '@/core/voice';
import { hostsStore, providersStore, useMyDeviceId, useOnlineEdition } from '@/stores';
import { hostNames } from '../hostNames';
import { PlacementFields } from '../placement/placementFields';
import { privateAddressPattern } from '../privateAddress';
import { AddressFields, ApiKeyField } from '../providerFields';
import { ProviderSheet } from '../providerSheet';
import { IncludedPanel } from '../usage/includedPanel';
import { type VoiceDraft, voiceDraftFromPreset, voiceToSave } from './voiceDraft';
import { VoiceTrial } from './voiceTrial';

export interface VoiceRequest {
  /** To edit; otherwise a new engine is added. */
  provider?: VoiceProvider;
}

interface VoiceSheetProps extends VoiceRequest {
  open: boolean;
  onClose(): void;
}

export function VoiceSheet({ open, onClose, provider }: VoiceSheetProps) {
  // The provider is read on the first render only. The page gives the sheet a new key for each
  // request, and without that a second engine would open with the draft of the first.
  const [draft, setDraft] = useState<VoiceDraft | undefined>(provider);
  const online = useOnlineEdition();
  const me = useMyDeviceId();

  if (!draft) {
    return (
      <ProviderSheet
        open={open}
        onClose={onClose}
        title="Add a voice engine"
        description="Studio voices from the cloud, or free voices running on your own computer."
      >
        <VoicePresets
          presets={online ? [serviceVoicePreset, ...voicePresets] : voicePresets}
          onPick={(preset) => setDraft(voiceDraftFromPreset(preset))}
        />
      </ProviderSheet>
    );
  }

  // `preset` isn't kept on saving, so the service is looked up by its kind, which works for a
  // saved engine as well.
  const preset = findVoicePreset(draft.kind === 'tembrel' ? 'tembrel' : (draft.preset ?? ''));
  // A private address can be reached just from its own network, not from an online server, so such
  // an engine has to be called by the device. This follows the address as it is typed.
  const deviceOnly =
    online && draft.kind !== 'tembrel' && privateAddressPattern.test(draft.baseUrl ?? '');
  // The id and times stand in for a new engine, which has none yet. They come before the draft so
  // that a saved engine keeps its own, and runsOn comes last so that the effective place wins over
  // the stored one.
  const edited: VoiceProvider = {
    id: 'draft',
    createdAt: 0,
    updatedAt: 0,
    ...draft,
    runsOn: effectiveRunsOn('voice', draft, me),
  };

  const save = async () => {
    const { runsOn } = edited;
    const { saveVoice } = providersStore.getState();
    // Built from the draft and not from `edited`, or a new engine would be saved under the id
    // "draft" with times of 0. When voiceToSave throws or saving fails, the lines below are
    // skipped and the sheet isn't closed from here.
    const saved = await saveVoice(voiceToSave({ ...draft, runsOn }, { deviceOnly }));
    toast.success(`${saved.name} saved`, 'Pick it for a host in the host editor.');
    onClose();
  };

  return (
    <ProviderSheet
      open={open}
      onClose={onClose}
      title={provider?.name ?? `Connect ${preset?.name ?? draft.name}`}
      description={preset?.note ?? 'Speech engine settings'}
      form={{
        noun: 'voice engine',
        onDelete: provider && (() => removeEngine(provider, onClose)),
        // Without a draft the next render shows the presets again; what was typed is gone.
        onBack: () => setDraft(undefined),
        onSave: save,
      }}
    >
      <VoiceFields
        engine={edited}
        saved={provider}
        preset={preset}
        deviceOnly={deviceOnly}
        onChange={(patch) => setDraft({ ...draft, ...patch })}
      />
      <VoiceTrial engine={edited} preset={preset} />
    </ProviderSheet>
  );
}

/**
 * Asks first, naming the hosts who would lose their voice. Saying no leaves everything as it is,
 * and onDone runs after the removal has succeeded, so a failure doesn't close the sheet.
 */
async function removeEngine({ id, name }: VoiceProvider, onDone: () => void): Promise<void> {
  const { hosts } = hostsStore.getState();
  const speaking = hostNames(hosts, ({ voice }) => voice.voiceProviderId === id);
  // With no host on this engine the text is empty and just the question remains.
  const consequence = speaking && `${speaking} will switch to this device's voice. `;
  if (!confirm(`${consequence}Delete ${name}?`)) return;
  await providersStore.getState().removeVoice(id);
  onDone();
}

interface VoicePresetsProps {
  presets: readonly VoicePreset[];
  onPick(preset: VoicePreset): void;
}

/**
 * The service is told by its kind before the key is looked at; otherwise a preset without a
 * required key would pass as self-hosted.
 */
function tileLook({ kind, keyRequired }: VoicePreset): Pick<RowProps, 'leading' | 'subtitle'> {
  if (kind === 'tembrel') return { leading: 'sparkles' };
  return keyRequired
    ? { leading: 'cloud', subtitle: 'API key' }
    : { leading: 'hard-drive', subtitle: 'Self-hosted, free' };
}

function VoicePresets({ presets, onPick }: VoicePresetsProps) {
  return (
    <div className="qn-provider-tiles">
      {presets.map((preset) => (
        <Row
          key={preset.id}
          {...tileLook(preset)}
          title={preset.name}
          onClick={() => onPick(preset)}
        />
      ))}
    </div>
  );
}

interface VoiceFieldsProps {
  /** As edited. */
  engine: VoiceProvider;
  /**
   * As stored, for comparison with the edited one; absent for a new engine.
   */
  saved?: VoiceProvider;
  preset?: VoicePreset;
  deviceOnly: boolean;
  /**
   * Takes just the changed fields, which the sheet merges over the draft.
   */
  onChange(patch: Partial<VoiceProvider>): void;
}

function VoiceFields({ engine, saved, preset, deviceOnly, onChange }: VoiceFieldsProps) {
  // Read before the early return because hooks have to run in the same order on every render.
  const engines = providersStore((state) => state.voices);
  if (engine.kind === 'tembrel') return <IncludedPanel kind="voices" />;
  return (
    <>
      <AddressFields provider={engine} example="http://192.168.1.20:8880/v1" onChange={onChange} />
      <FormGrid>
        <ApiKeyField
          value={engine.apiKey ?? ''}
          keyUrl={preset?.keyUrl}
          required={preset?.keyRequired}
          onChange={(apiKey) => onChange({ apiKey })}
        />
        <TextField
          label="Model"
          placeholder="tts-1"
          spellCheck={false}
          value={engine.model}
          onChange={(model) => onChange({ model })}
        />
      </FormGrid>
      <PlacementFields
        kind="voice"
        provider={engine}
        saved={saved}
        providers={engines}
        deviceOnly={deviceOnly}
        onChange={onChange}
      />
    </>
  );
}
