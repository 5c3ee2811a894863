import {
  brainIdOf,
  type ModelProvider,
  type ModelStatus,
  type ProviderKind,
  placedOn,
} from '@/core/brains';
import {
  type Brain,
  chosenBrainId,
  chosenVoiceId,
  type DeviceChoices,
  deviceVoiceId,
  type Host,
  type SttProvider,
  type VoiceProvider,
} from '@/core/db';

export interface ModelsInUse {
  hosts: readonly Host[];
  brains: readonly Brain[];
  voices: readonly VoiceProvider[];
  stt: readonly SttProvider[];
  /** What listens to the listener here, where that is a provider. */
  ears?: SttProvider;
  choices?: DeviceChoices;
  /** This device, once it is linked. */
  me?: string;
}

export interface OutOfReach {
  kind: ProviderKind;
  name: string;
  status: ModelStatus;
  fallbackName?: string;
  /** The same trouble by another way is another one. */
  key: string;
}

/** The first model this device would use now that runs on another one and can't be reached there. */
export function firstOutOfReach(
  models: ModelsInUse,
  statuses: Readonly<Record<string, ModelStatus>>,
  dismissed: readonly string[] = [],
): OutOfReach | undefined {
  const all = { brain: models.brains, voice: models.voices, stt: models.stt };
  for (const { kind, id } of inUse(models)) {
    const providers: readonly ModelProvider[] = all[kind];
    const provider = providers.find((one) => one.id === id);
    const status = statuses[`${kind}:${id}`];
    if (!provider || !status || !placedOn(kind, provider)) continue;
    if (status.state !== 'device-offline' && status.state !== 'unreachable') continue;
    const key = [kind, id, status.state, status.route].join(':');
    if (dismissed.includes(key)) continue;
    const fallback = providers.find((one) => one.id === provider.fallbackId);
    return { kind, name: provider.name, status, fallbackName: fallback?.name, key };
  }
  return undefined;
}

function* inUse({ hosts, ears, choices, me }: ModelsInUse) {
  for (const { brainId, voice } of hosts) {
    const brain = brainIdOf(brainId);
    if (brain) yield { kind: 'brain', id: chosenBrainId(choices, me, brain) } as const;
    const { voiceProviderId } = voice;
    if (voiceProviderId !== deviceVoiceId)
      yield { kind: 'voice', id: chosenVoiceId(choices, me, voiceProviderId) } as const;
  }
  if (ears) yield { kind: 'stt', id: ears.id } as const;
}
