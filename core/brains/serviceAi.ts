import {
  type Brain,
  deviceVoiceId,
  type Host,
  listBrains,
  listHosts,
  listStations,
  listVoiceProviders,
  saveBrain,
  saveHost,
  saveVoice,
  type VoiceProvider,
} from '@/core/db';
import { brainIdOf } from './resolve';

const serviceVoiceIds = ['qwen-betty', 'qwen-brian', 'qwen-luna', 'qwen-eric'];
/** For the host who leads a station. */
const leadVoiceIds = ['eleven-sarah', 'eleven-brian', 'eleven-lily', 'eleven-george'];

async function ensureServiceBrain(): Promise<Brain> {
  const stored = (await listBrains()).find(({ kind }) => kind === 'tembrel');
  return (
    stored ??
    saveBrain({
      name: 'Tembrel AI',
      kind: 'tembrel',
      preset: 'tembrel',
      model: 'tembrel',
      transport: 'server',
      temperature: 0.9,
    })
  );
}

async function ensureServiceVoices(): Promise<VoiceProvider> {
  const stored = (await listVoiceProviders()).find(({ kind }) => kind === 'tembrel');
  return (
    stored ?? saveVoice({ name: 'Tembrel Voices', kind: 'tembrel', model: '', transport: 'server' })
  );
}

interface ServiceAiOptions {
  /** Hosts get the online service's AI. */
  brain?: boolean;
  /** Hosts get the online service's voices. */
  voices?: boolean;
  /** Who leads a station gets a premium voice. */
  leadVoices?: boolean;
  /** Also takes the place of what a host already has. */
  force?: boolean;
  /** All hosts unless some are given. */
  hostIds?: readonly string[];
}

/** Has hosts think and speak with what the online service includes. Returns those that changed. */
export async function applyServiceAi({
  brain,
  voices,
  leadVoices,
  force = false,
  hostIds = [],
}: ServiceAiOptions): Promise<Host[]> {
  const stations = voices && leadVoices ? await listStations() : [];
  const leads = new Set(stations.map((station) => station.hostIds[0]));
  const hosts = (await listHosts()).filter(({ id }) => !hostIds.length || hostIds.includes(id));
  const serviceBrain = brain && (await ensureServiceBrain());
  const serviceVoices = voices && (await ensureServiceVoices());
  const brainIds = new Set((await listBrains()).map(({ id }) => id));

  const changed: Host[] = [];
  // Hosts that stay as they are count too, so that a host's voice doesn't hang on the others'.
  for (const [n, host] of hosts.entries()) {
    let { brainId, voice } = host;
    const own = brainIdOf(brainId);
    if (serviceBrain && (force || !own || !brainIds.has(own))) brainId = serviceBrain.id;
    const ownVoice = voice.voiceProviderId && voice.voiceProviderId !== deviceVoiceId;
    if (serviceVoices && (force || !ownVoice)) {
      const ids = leads.has(host.id) ? leadVoiceIds : serviceVoiceIds;
      const voiceId = ids[n % ids.length] ?? '';
      voice = { ...voice, voiceProviderId: serviceVoices.id, voiceId };
    }
    const same =
      brainId === host.brainId &&
      voice.voiceProviderId === host.voice.voiceProviderId &&
      voice.voiceId === host.voice.voiceId;
    if (!same) changed.push(await saveHost({ ...host, brainId, voice }));
  }
  return changed;
}
