import { Notice } from '@/components';
import type { VoiceEntry } from '@/core/voice';
import { useUsage } from './usageStore';
import { renewalText, usageReading } from './usageTexts';

/** Says who speaks in place of a premium voice once those are used up. */
export function PremiumVoiceNote({ voice }: { voice: VoiceEntry | undefined }) {
  const usage = useUsage();
  if (!usage || !voice?.premium || usageReading(usage, 'premium')?.state !== 'reached') return null;
  const { name, standIn } = voice;
  return (
    <Notice icon="sparkles" data-stand-in={standIn?.id}>
      <b>This month’s premium voices are used up.</b> {name} speaks as{' '}
      {standIn?.name ?? 'a standard voice'} until {renewalText(usage)}.
    </Notice>
  );
}
