/*
 * Adds or edits a speech-to-text engine in one sheet. A new engine starts with a choice of
 * presets, and picking one fills a draft that opens the form; an existing engine goes straight to
 * the form. Fields write to the draft, while a complete record derived from it feeds the fields
 * and the trial. Nothing reaches the store before saving.
 */
import { useState } from 'react';
import { Row, TextField, toast } from '@/components';
import { effectiveRunsOn } from '@/core/brains';
import type { SttProvider } from '@/core/db';
import { findSttPreset, type SttPreset, sttPresets } from '@/core/voice';
import { providersStore, useMyDeviceId } from '@/stores';
import { FallbackPicker } from '../placement/fallbackPicker';
import { RunsOnField } from '../placement/runsOnField';
import { AddressFields, ApiKeyField } from '../providerFields';
import { ProviderSheet } from '../providerSheet';
import { type SpeechDraft, speechDraftFromPreset, speechToSave } from './speechDraft';
import { SpeechTrial } from './speechTrial';

/**
 * An empty request means a new engine, which is how the page's add button opens the sheet.
 */
export interface SpeechRequest {
  /** To edit; otherwise a new engine is added. */
  provider?: SttProvider;
}

/**
 * `open` can be false while the sheet is still mounted, because the page keeps the request while
 * the sheet moves out.
 */
interface SpeechSheetProps extends SpeechRequest {
  open: boolean;
  onClose(): void;
}

export function SpeechSheet({ open, onClose, provider }: SpeechSheetProps) {
  // The initial value is read on mount only. The page gives the sheet a new key at each opening,
  // and without that an earlier draft would return.
  const [draft, setDraft] = useState<SpeechDraft | undefined>(provider);
  const engines = providersStore((state) => state.stt);
  const me = useMyDeviceId();

  // No draft means no preset has been picked yet, so the tiles come first.
  if (!draft) {
    return (
      <ProviderSheet
        open={open}
        onClose={onClose}
        title="Add a speech-to-text engine"
        description="Turns your words into text when you call the station: free on your own computer, or in the cloud."
      >
        <div className="qn-provider-tiles">
          {sttPresets.map((preset) => (
            <Row
              key={preset.id}
              {...tileLook(preset)}
              title={preset.name}
              onClick={() => setDraft(speechDraftFromPreset(preset))}
            />
          ))}
        </div>
      </ProviderSheet>
    );
  }

  const preset = findSttPreset(draft.preset);
  // Fills a draft up to a full record. The id and times are placeholders that a saved engine
  // overrides through the spread, whereas `transport` and `runsOn` come after it and so win over
  // the draft.
  const edited: SttProvider = {
    id: 'draft',
    createdAt: 0,
    updatedAt: 0,
    ...draft,
    transport: 'device',
    runsOn: effectiveRunsOn('stt', draft, me),
  };
  // Patches go into the draft and not into `edited`, which would carry the placeholder id along
  // into saving.
  const change = (patch: Partial<SttProvider>) => setDraft({ ...draft, ...patch });
  // speechToSave throws if a needed server address is missing. That happens before anything is
  // stored, and the sheet then stays open with the draft intact.
  const save = async () => {
    // Saves the place the form shows, which may have been worked out for this device rather than
    // picked.
    const { runsOn } = edited;
    const saved = await providersStore.getState().saveStt(speechToSave({ ...draft, runsOn }));
    toast.success(`${saved.name} saved`, 'Pick it under "Listen with" for a device.');
    onClose();
  };

  return (
    <ProviderSheet
      open={open}
      onClose={onClose}
      title={provider?.name ?? `Connect ${preset?.name ?? draft.name}`}
      description={preset?.note ?? 'Speech-to-text settings'}
      form={{
        noun: 'speech-to-text engine',
        onDelete: provider && (() => removeEngine(provider, onClose)),
        // Dropping the draft is what leads back to the tiles; whatever was typed goes with it.
        onBack: () => setDraft(undefined),
        onSave: save,
      }}
    >
      <AddressFields provider={edited} example="http://192.168.1.20:8000/v1" onChange={change} />
      <ApiKeyField
        value={edited.apiKey ?? ''}
        keyUrl={preset?.keyUrl}
        required={preset?.keyRequired}
        note="Sent only to this engine. When it runs on another of your devices, that device adds it."
        onChange={(apiKey) => change({ apiKey })}
      />
      <TextField
        label="Model"
        placeholder="whisper-1"
        spellCheck={false}
        value={edited.model}
        onChange={(model) => change({ model })}
      />
      <RunsOnField kind="stt" provider={edited} onChange={(runsOn) => change({ runsOn })} />
      <FallbackPicker
        kind="stt"
        provider={edited}
        providers={engines}
        onChange={(fallbackId) => change({ fallbackId })}
      />
      <SpeechTrial open={open} engine={edited} saved={provider} />
    </ProviderSheet>
  );
}

/**
 * A preset that needs a key is shown as cloud. Of the rest, only 'custom' is called self-hosted,
 * and the others are free and local.
 */
const tileLook = ({ id, keyRequired }: SttPreset) => {
  if (keyRequired) return { leading: 'cloud', subtitle: 'Cloud, API key' } as const;
  const subtitle = id === 'custom' ? 'Self-hosted' : 'Free, local';
  return { leading: 'hard-drive', subtitle } as const;
};

/**
 * Declining the question leaves both the engine and the sheet as they were. The sheet closes only
 * after the removal has gone through.
 */
async function removeEngine({ id, name }: SttProvider, onDone: () => void): Promise<void> {
  const consequence = 'Devices that listen with it go back to their own speech recognition.';
  if (!confirm(`Delete ${name}? ${consequence}`)) return;
  await providersStore.getState().removeStt(id);
  onDone();
}
