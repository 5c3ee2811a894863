/*
 * Edits the name as it is typed. Even an emptied field counts as a choice, so the profile's name
 * doesn't come back; spaces are trimmed only on saving.
 */
import { TextField } from '@/components';
import type { StepProps } from './choices';
import { StepHead } from './stepHead';

export function NameStep({ choices, onChange }: StepProps) {
  return (
    <>
      <StepHead title="What should your hosts call you?">
        They say it on air now and then. You can change it in About me.
      </StepHead>
      <TextField
        label="Your name"
        value={choices.name}
        onChange={(name) => onChange({ name })}
        maxLength={40}
        placeholder="Alex"
        autoComplete="given-name"
        enterKeyHint="next"
        autoFocus
      />
    </>
  );
}
