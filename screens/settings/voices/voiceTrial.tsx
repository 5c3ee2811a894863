/*
 * Lists the voices of an engine and speaks a sample with the one chosen, using the engine as it is
 * edited at that moment. Loading and playing both go through `run`, which keeps one busy step and
 * one status line for the two. The service loads its list by itself on opening, while other
 * engines wait for the button, since their address may still be incomplete. The sample is spoken
 * as a real host, so speed, pitch and language match what is heard on air.
 */
import { useEffect, useEffectEvent, useState } from 'react';
import { Button, errorText, Hint, IconButton, Select, StatusLine } from '@/components';
import { type Host, seedHosts, type VoiceProvider } from '@/core/db';
import { voiceLanguageLabel } from '@/core/text';
import {
  listVoices,
  playVoicePreview,
  synthesizeSpeech,
  type VoiceEntry,
  type VoicePreset,
} from '@/core/voice';
import { hostsStore, useCurrentStation } from '@/stores';
import { FieldNote } from '../fieldNote';
import { PremiumVoiceNote } from '../usage/premiumVoiceNote';

interface VoiceTrialProps {
  /** As edited. */
  engine: VoiceProvider;
  preset?: VoicePreset;
}

/**
 * Limits the options for engines other than the service, whose lists are shown whole.
 */
const maxOptions = 300;

/**
 * Empty parts are dropped before joining, so a voice without a language label leaves no stray dot.
 */
const voiceLabel = (voice: VoiceEntry): string =>
  [voice.name, voiceLanguageLabel(voice), voice.premium && 'Premium'].filter(Boolean).join(' · ');

/** Lets the voices of an engine be listed and heard before it is saved. */
export function VoiceTrial({ engine, preset }: VoiceTrialProps) {
  const fromService = engine.kind === 'tembrel';
  const [voices, setVoices] = useState<readonly VoiceEntry[]>([]);
  const [voiceId, setVoiceId] = useState('');
  const [busy, setBusy] = useState<'list' | 'play'>();
  const [status, setStatus] = useState<{ ok: boolean; text: string }>();
  const speaker = useSpeaker();

  // Clears the old status, then leaves it to the work to set a new one. An error becomes the
  // status text instead of a rejection, so callers may ignore the promise, and the busy mark is
  // removed in either case.
  const run = async (step: 'list' | 'play', work: () => Promise<void>) => {
    setBusy(step);
    setStatus(undefined);
    try {
      await work();
    } catch (error) {
      setStatus({ ok: false, text: errorText(error) });
    } finally {
      setBusy(undefined);
    }
  };

  const load = () =>
    run('list', async () => {
      const found = await listVoices(engine);
      // Prefers the preset's default voice, but only if the engine really lists it, then the first
      // one found. An empty list leaves no choice, and the field note stays in place of the
      // select.
      const first = found.find(({ id }) => id === preset?.defaultVoice) ?? found[0];
      setVoices(found);
      setVoiceId(first?.id ?? '');
      setStatus({ ok: true, text: `${found.length} voices` });
    });

  const play = () =>
    run('play', async () => {
      const { speed, pitch } = speaker.host.voice;
      // Replaces the host's own voice for this sample alone; the stored host isn't changed. Apart
      // from the service, the id may still be empty here, because the play button works before a
      // list is loaded.
      const voice = { voiceProviderId: engine.id, voiceId, speed, pitch };
      const text = `Hi, this is ${engine.name} on Tembrel. Sounds good, right?`;
      // Measured up to the finished audio and not through playback, so 1234 ms reads as "1.2 s".
      const startedAt = performance.now();
      const blob = await synthesizeSpeech(engine, { ...speaker.host, voice }, text, speaker);
      const seconds = (performance.now() - startedAt) / 1000;
      // Set before playback so that it can be read while the sample sounds. If playing fails,
      // `run` puts the error in its place.
      setStatus({ ok: true, text: `Works. Spoke in ${seconds.toFixed(1)} s.` });
      await playVoicePreview({ kind: 'audio', blob }, speaker.host.language);
    });

  // The service needs no address or key first. After a failure only a new opening tries again.
  const loadByItself = useEffectEvent(() => fromService && void load());
  // Runs once per opening. The effect event reads the current engine without making it a
  // dependency, so editing doesn't load the list again, and `void` keeps the effect from returning
  // something React would take for a cleanup.
  useEffect(() => void loadByItself(), []);

  const shown = fromService ? voices : voices.slice(0, maxOptions);
  return (
    <>
      <div className="qn-field-row">
        {shown.length > 0 ? (
          <Select
            label="Try a voice"
            value={voiceId}
            options={shown.map((voice) => ({ value: voice.id, label: voiceLabel(voice) }))}
            onChange={setVoiceId}
          />
        ) : (
          <FieldNote label="Voices">
            {fromService && busy === 'list'
              ? 'Loading the voices...'
              : 'Load the list to hear one.'}
          </FieldNote>
        )}
        <span className="qn-field-row__buttons">
          {!fromService && (
            <Button icon="list-restart" loading={busy === 'list'} onClick={load}>
              Load voices
            </Button>
          )}
          <IconButton
            icon="play"
            iconProps={{ filled: true }}
            label="Play a sample"
            variant="solid"
            disabled={busy === 'play' || (fromService && !voiceId)}
            onClick={play}
          />
        </span>
      </div>
      {fromService && (
        <>
          <PremiumVoiceNote voice={voices.find(({ id }) => id === voiceId)} />
          <Hint>
            Pick a voice for each host in the host editor. Premium voices (ElevenLabs) sound most
            natural and have their own monthly allowance.
          </Hint>
        </>
      )}
      {status && <StatusLine tone={status.ok ? 'ok' : 'error'}>{status.text}</StatusLine>}
    </>
  );
}

/** Some voices are only for the host who leads the station, so that one speaks. */
function useSpeaker(): { host: Host; stationId?: string } {
  const station = useCurrentStation();
  const hosts = hostsStore((state) => state.hosts);
  // Falls back from the station's first host to the first host of all, then to a seed host, so
  // there is always someone to speak. The seed has no times of its own, hence the zeros.
  const host = hosts.find(({ id }) => id === station?.hostIds[0]) ??
    hosts[0] ?? {
      ...(seedHosts[0] as (typeof seedHosts)[number]),
      createdAt: 0,
      updatedAt: 0,
    };
  return { host, stationId: station?.id };
}
