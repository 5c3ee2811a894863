/*
 * Lists the device's own voice and the engines that were added, and opens the sheet to add or edit
 * one. The device entry comes first and can't be opened; the others come from providersStore and
 * show where they run and which hosts use them. A click only makes a sheet request: with an engine
 * it edits, empty it adds. Placement is the exception, as it is saved right from the list.
 */
import { Badge, Button, Card, Hint, type IconName, SkeletonText, useAsync } from '@/components';
import { deviceVoiceId, type VoiceProvider } from '@/core/db';
import { countNoun } from '@/core/text';
import { deviceSpeechAvailable, deviceVoices } from '@/core/voice';
import { devicesStore, hostsStore, providersStore } from '@/stores';
import { hostNames } from '../hostNames';
import { PlacementLines } from '../placement/placementLines';
import { runsOnLabel } from '../placement/runsOn';
import { ProviderEntry } from '../providerEntry';
import { useRecheck } from '../recheck';
import { useSheetRequest } from '../sheetRequest';
import { type VoiceRequest, VoiceSheet } from './voiceSheet';
import '../providerPage.css';

export function Voices() {
  const engines = providersStore((state) => state.voices);
  const sheet = useSheetRequest<VoiceRequest>();
  // Until the store is ready a skeleton is shown, so that engines still loading don't look like
  // none at all.
  const ready = providersStore((state) => state.ready);
  // Has to stay above the early return, as hooks must run on every render.
  useRecheck('voice', engines);
  if (!ready) return <SkeletonText lines={4} />;
  return (
    <div className="qn-provider-page">
      <Card as="ul" padding="flush" className="qn-providers">
        <DeviceEntry />
        {engines.map((engine) => (
          <EngineEntry
            key={engine.id}
            engine={engine}
            engines={engines}
            onOpen={() => sheet.show({ provider: engine })}
          />
        ))}
      </Card>
      <Button variant="primary" icon="plus" onClick={() => sheet.show({})}>
        Add a voice engine
      </Button>
      <Hint>
        Pick a voice for each host in the host editor. Voices are prepared before the song ends, so
        breaks start on time.
      </Hint>
      {sheet.request && (
        <VoiceSheet key={sheet.turn} open={sheet.open} onClose={sheet.close} {...sheet.request} />
      )}
    </div>
  );
}

/**
 * Names the hosts who speak with this provider, as one text for the entry's line.
 */
const useSpeaking = (providerId: string): string =>
  hostsStore(({ hosts }) => hostNames(hosts, ({ voice }) => voice.voiceProviderId === providerId));

/**
 * Skips empty and undefined parts: 'tts-1', 'cloud' and '' give "tts-1 · cloud".
 */
const joined = (...parts: (string | undefined)[]) => parts.filter(Boolean).join(' · ');

/**
 * The order matters: without speech support the count means nothing, and an undefined count is one
 * not known yet, which is different from 0.
 */
function deviceLine(available: boolean, count: number | undefined): string {
  if (!available) return 'This browser has no speech voices';
  if (count === undefined) return 'Built-in voices, works offline';
  if (count === 0) return 'No voices installed in this browser yet';
  return `${countNoun(count, 'built-in voice')}, works offline`;
}

function DeviceEntry() {
  const available = deviceSpeechAvailable();
  // A failure counts as 0 voices, so the entry then says that none are installed and shows
  // "Unavailable" instead of an error.
  const count = useAsync(
    () =>
      deviceVoices()
        .then(({ length }) => length)
        .catch(() => 0),
    [],
  );
  const speaking = useSpeaking(deviceVoiceId);
  // While the count is still undefined this is true wherever speech is supported, so the badge
  // starts as "Always on" and changes only if the count turns out to be 0.
  const speaks = available && count.data !== 0;
  return (
    <ProviderEntry
      icon="audio-lines"
      title="This device"
      meta={joined(deviceLine(available, count.data), speaking)}
      action={
        <Badge tone={speaks ? 'ok' : 'neutral'}>{speaks ? 'Always on' : 'Unavailable'}</Badge>
      }
    />
  );
}

/**
 * Kinds that aren't listed get the cloud icon in EngineEntry.
 */
const entryIcons: Record<string, IconName> = {
  tembrel: 'sparkles',
  'openai-compatible': 'hard-drive',
};

/**
 * A known place says the most and wins. Then comes the server, whatever the kind; only an engine
 * called without it is told apart as self-hosted or cloud.
 */
function roadText({ kind, transport }: VoiceProvider, runsOn: string | undefined): string {
  if (runsOn) return runsOn;
  if (transport === 'server') return 'via your server';
  return kind === 'openai-compatible' ? 'self-hosted' : 'cloud';
}

interface EngineEntryProps {
  engine: VoiceProvider;
  engines: readonly VoiceProvider[];
  onOpen(): void;
}

/**
 * For the service just the speaking hosts are shown, since its draft is made with an empty model.
 * Other engines name their model, or their kind if the model is empty. A new placement saves the
 * whole stored engine with only runsOn replaced.
 */
function EngineEntry({ engine, engines, onOpen }: EngineEntryProps) {
  const { id, name, kind, model } = engine;
  const runsOn = devicesStore((state) => runsOnLabel('voice', engine, state));
  const speaking = useSpeaking(id);
  return (
    <ProviderEntry
      icon={entryIcons[kind] ?? 'cloud'}
      title={name}
      meta={
        kind === 'tembrel' ? speaking : joined(model || kind, roadText(engine, runsOn), speaking)
      }
      onOpen={onOpen}
      action={
        <Button size="sm" onClick={onOpen}>
          Edit
        </Button>
      }
    >
      <PlacementLines
        kind="voice"
        provider={engine}
        providers={engines}
        onPlace={(deviceId) =>
          providersStore.getState().saveVoice({ ...engine, runsOn: { deviceId } })
        }
      />
    </ProviderEntry>
  );
}
