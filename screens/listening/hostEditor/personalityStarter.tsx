import { useEffect, useRef, useState } from 'react';
import { Avatar, Button, Card, errorText, FormSection, StatusLine, TextArea } from '@/components';
import type { Host, VoiceProvider } from '@/core/db';
import { designerBrain, designHost, type HostPreset, hostPresets } from '@/core/radio';
import { providersStore } from '@/stores';
import './testRow.css';
import './personalityStarter.css';

interface PersonalityStarterProps {
  isNew: boolean;
  host: Host;
  onApply(patch: Partial<Host> | ((host: Host) => Partial<Host>)): void;
}

const shortestDescription = 8;

export function PersonalityStarter({ isNew, host, onApply }: PersonalityStarterProps) {
  const [picked, setPicked] = useState('');
  const pick = (preset: HostPreset) => {
    setPicked(preset.id);
    const { voices } = providersStore.getState();
    onApply(({ voice }) => {
      const provider = voices.find(({ id }) => id === voice.voiceProviderId);
      return { ...preset.host, voice: presetVoice(preset, voice, provider) };
    });
  };

  return (
    <FormSection
      title={isNew ? 'Start with a personality' : 'Reinvent this host'}
      description={
        isNew
          ? 'Pick one to fill everything in, or describe your own.'
          : 'Describe a new direction and let the brain rewrite the fields.'
      }
    >
      {isNew && (
        <div className="qn-presets">
          {hostPresets.map((preset) => (
            <Card
              key={preset.id}
              className="qn-preset"
              aria-pressed={picked === preset.id}
              onClick={() => pick(preset)}
            >
              <Avatar avatar={preset.host.avatar} name={preset.host.name} size={36} aria-hidden />
              <span className="qn-preset__label">{preset.label}</span>
              <span className="qn-preset__tagline">{preset.host.tagline}</span>
            </Card>
          ))}
        </div>
      )}
      <FillIn host={host} onApply={onApply} />
    </FormSection>
  );
}

/** Voice ids mean something only to the engine they come from. */
function presetVoice(
  { voice: { openai, kokoro, speed, pitch } }: HostPreset,
  voice: Host['voice'],
  provider: VoiceProvider | undefined,
): Host['voice'] {
  const ids: Partial<Record<VoiceProvider['kind'], string>> = {
    openai,
    'openai-compatible': kokoro,
  };
  return { ...voice, voiceId: (provider && ids[provider.kind]) ?? voice.voiceId, speed, pitch };
}

function FillIn({ host, onApply }: Pick<PersonalityStarterProps, 'host' | 'onApply'>) {
  const [description, setDescription] = useState('');
  const [busy, setBusy] = useState(false);
  const [status, setStatus] = useState('');
  const leaving = useRef<AbortController>(undefined);
  useEffect(() => () => leaving.current?.abort(), []);

  const fill = async () => {
    leaving.current = new AbortController();
    setStatus('');
    setBusy(true);
    try {
      const brain = await designerBrain(host.brainId);
      const design = await designHost(description, brain, leaving.current.signal);
      const { emoji, ...fields } = design.fields;
      onApply(({ avatar }) => ({
        ...fields,
        avatar: emoji ? { kind: 'emoji', value: emoji, color: avatar.color } : avatar,
      }));
      setStatus(
        design.usedAi
          ? `Filled in by ${brain?.name}. Tweak anything below.`
          : 'Filled in offline from the closest personality. Connect an AI for a fully custom host.',
      );
    } catch (error) {
      setStatus(errorText(error));
    } finally {
      setBusy(false);
    }
  };

  return (
    <div className="qn-fill-in">
      <TextArea
        label="Describe your host"
        rows={2}
        autoResize
        placeholder="A retired jazz drummer from New Orleans who tells tiny stories and loves bad puns"
        value={description}
        onChange={setDescription}
      />
      <div className="qn-test-row">
        <Button
          icon="sparkles"
          loading={busy}
          disabled={description.trim().length < shortestDescription}
          onClick={fill}
        >
          Fill in for me
        </Button>
        <StatusLine tone="muted">{status}</StatusLine>
      </div>
    </div>
  );
}
