import { useState } from 'react';
import {
  Button,
  errorText,
  FormGrid,
  FormSection,
  Hint,
  Link,
  Select,
  Slider,
  StatusLine,
  TextArea,
  useAsync,
} from '@/components';
import { deviceVoiceId, type Host, type HostVoice } from '@/core/db';
import { languageName } from '@/core/text';
import { isElevenLabs, listVoices, previewHostVoice, voiceInstructions } from '@/core/voice';
import { providersStore, useCurrentStation } from '@/stores';
import { PremiumVoiceNote } from '../../settings/usage/premiumVoiceNote';
import { useVoiceTest } from '../voiceTest';
import { engineOptions, secondLanguages, voiceChoices } from './voiceChoices';
import './testRow.css';

interface VoicePickerProps {
  /** As edited. */
  host: Host;
  onChange(voice: HostVoice): void;
}

export function VoicePicker({ host, onChange }: VoicePickerProps) {
  const { voice } = host;
  const station = useCurrentStation();
  const leads = station?.hostIds[0] === host.id;
  const providers = providersStore((state) => state.voices);
  const engine = voice.voiceProviderId || deviceVoiceId;
  const provider = providers.find(({ id }) => id === engine);
  const fromService = provider?.kind === 'tembrel';
  const onDevice = !provider || (provider.kind as string) === deviceVoiceId;

  const list = useAsync(
    () => listVoices(provider ?? 'device'),
    [provider?.id, provider?.updatedAt],
  );
  const voices = list.data ?? [];

  const [filter, setFilter] = useState('');
  const alsoSpoken = fromService ? secondLanguages(voices, host.language) : [];
  const alsoSpeaks = alsoSpoken.find((tag) => tag === filter) ?? '';
  const { locked, shown, options } = voiceChoices({
    host,
    provider,
    leads,
    voices,
    loaded: !list.loading,
    alsoSpeaks,
  });
  const change = (patch: Partial<HostVoice>) => onChange({ ...voice, ...patch });

  return (
    <FormSection title="Voice">
      <FormGrid>
        <Select
          label="Speech engine"
          value={engine}
          options={engineOptions(providers, leads, engine)}
          hint={
            <>
              Add OpenAI, ElevenLabs or Kokoro in <Link to="/settings/voices">Voices</Link>.
            </>
          }
          onChange={(voiceProviderId) => change({ voiceProviderId, voiceId: '' })}
        />
        {alsoSpoken.length > 0 && (
          <Select
            label="Second language (voice filter)"
            value={alsoSpeaks}
            options={[
              { value: '', label: 'Show all voices' },
              ...alsoSpoken.map((tag) => ({ value: tag, label: languageName(tag) })),
            ]}
            hint="Find voices that support both host languages. This does not translate the script."
            onChange={setFilter}
          />
        )}
        <Select
          label="Voice"
          value={shown}
          options={options}
          disabled={list.loading || locked}
          hint={list.loading ? 'Loading voices...' : undefined}
          onChange={(voiceId) =>
            // One of the device's voices means nothing to an engine that is gone.
            change(provider ? { voiceId } : { voiceProviderId: deviceVoiceId, voiceId })
          }
        />
      </FormGrid>
      {!leads && providers.some(isElevenLabs) && (
        <Hint>ElevenLabs is reserved for the first host in this station’s lineup.</Hint>
      )}
      {leads && fromService && !list.loading && (
        <PremiumVoiceNote voice={voices.find(({ id }) => id === shown)} />
      )}
      <FormGrid>
        <Slider
          showLabel
          thumb
          label="Speed"
          min={0.7}
          max={1.4}
          step={0.02}
          value={voice.speed}
          format={(speed) => `${speed.toFixed(2)}x`}
          onChange={(speed) => change({ speed })}
        />
        {onDevice && (
          <Slider
            showLabel
            thumb
            label="Pitch"
            min={0.6}
            max={1.4}
            step={0.02}
            value={voice.pitch}
            format={(pitch) => pitch.toFixed(2)}
            onChange={(pitch) => change({ pitch })}
          />
        )}
      </FormGrid>
      {provider?.kind === 'openai' && (
        <TextArea
          label="Speaking style"
          rows={2}
          autoResize
          value={voice.instructions ?? ''}
          placeholder={voiceInstructions({ ...host, voice: { ...voice, instructions: '' } })}
          hint="Leave empty to use the host's style. OpenAI voices follow this direction."
          onChange={(instructions) => change({ instructions })}
        />
      )}
      <VoicePreview
        // What another engine could not do says nothing about this one.
        key={provider?.id}
        host={host}
        stationId={station?.id}
        // The device speaks for a locked engine, whose failure is no matter.
        listError={locked ? undefined : list.error}
      />
    </FormSection>
  );
}

interface VoicePreviewProps {
  host: Host;
  /** Decides whether the host leads, which some engines ask for. */
  stationId: string | undefined;
  listError: unknown;
}

function VoicePreview({ host, stationId, listError }: VoicePreviewProps) {
  const { busy, problem, start, stop } = useVoiceTest();
  const named = { ...host, name: host.name || 'your host' };
  const error = problem || (listError ? errorText(listError) : '');
  return (
    <div className="qn-test-row">
      {busy ? (
        <Button icon="stop" onClick={stop}>
          Stop
        </Button>
      ) : (
        <Button
          icon="play"
          onClick={() => start((signal) => previewHostVoice(named, undefined, stationId, signal))}
        >
          Preview voice
        </Button>
      )}
      {error && <StatusLine tone="error">{error}</StatusLine>}
    </div>
  );
}
