/*
 * Holds the form fields that provider editors share: name and address, API key, and where calls
 * are made from. Values come from the parent and edits go back through onChange, so nothing is
 * saved here. The only state kept is whether a key is readable on screen.
 */
import { type ReactNode, useId, useState } from 'react';
import { Field, FormGrid, Icon, IconButton, Tabs, TextField } from '@/components';
import type { Transport } from '@/core/db';
import { useServerReady } from '@/stores';
import { FieldNote } from './fieldNote';
import './providerFields.css';

interface AddressFieldsProps {
  provider: { name: string; baseUrl?: string };
  /** An address as it could be. */
  example: string;
  /**
   * A patch carries just the field that was edited, so the parent has to merge it into the
   * provider rather than replace it.
   */
  onChange(patch: { name?: string; baseUrl?: string }): void;
}

/**
 * A provider without an address gets an empty string, which keeps the input controlled from the
 * first render.
 */
export function AddressFields({ provider, example, onChange }: AddressFieldsProps) {
  return (
    <FormGrid>
      <TextField label="Name" value={provider.name} onChange={(name) => onChange({ name })} />
      <TextField
        label="Server address"
        placeholder={example}
        inputMode="url"
        spellCheck={false}
        value={provider.baseUrl ?? ''}
        onChange={(baseUrl) => onChange({ baseUrl })}
      />
    </FormGrid>
  );
}

interface ApiKeyFieldProps {
  value: string;
  onChange(key: string): void;
  /** Where the listener gets a key. */
  keyUrl?: string;
  /**
   * Changes the label and the placeholder only. Holding back a save without a key is up to the
   * parent.
   */
  required?: boolean;
  /**
   * Shown as the hint only when there is no keyUrl; the link takes its place otherwise.
   */
  note?: ReactNode;
}

export function ApiKeyField({
  value,
  onChange,
  keyUrl,
  required = false,
  note = 'Stays on this device unless it runs through your Tembrel server.',
}: ApiKeyFieldProps) {
  // Belongs to this mounted field, so a key is hidden again whenever the form is opened anew.
  const [shown, setShown] = useState(false);
  return (
    <TextField
      label={required ? 'API key' : 'API key (optional)'}
      type={shown ? 'text' : 'password'}
      autoComplete="off"
      spellCheck={false}
      placeholder={required ? 'Paste your key' : 'Only if your server needs one'}
      value={value}
      onChange={onChange}
      hint={
        keyUrl ? (
          <a className="qn-key-link" href={keyUrl} target="_blank" rel="noreferrer">
            Get a key <Icon name="external-link" size={14} />
          </a>
        ) : (
          note
        )
      }
      trailing={
        <IconButton
          icon={shown ? 'eye-off' : 'eye'}
          label={shown ? 'Hide key' : 'Show key'}
          size="sm"
          onClick={() => setShown(!shown)}
        />
      }
    />
  );
}

interface ConnectFromFieldProps {
  value: Transport;
  onChange(transport: Transport): void;
  /** The Tembrel service can't reach the address. */
  deviceOnly?: boolean;
}

/**
 * The values are those of Transport and go to onChange unchanged, so a new way to connect needs an
 * entry here and a hint below.
 */
const roads: { value: Transport; label: string }[] = [
  { value: 'device', label: 'This device' },
  { value: 'server', label: 'Tembrel server' },
];

/** Whether a provider is called from this device or by the listener's account server. */
export function ConnectFromField({ value, onChange, deviceOnly }: ConnectFromFieldProps) {
  // Both hooks run before the early return, because React needs the same hooks in the same order
  // if deviceOnly changes while the address is being typed.
  const id = useId();
  const serverReady = useServerReady();
  // With nothing to decide, an explanation replaces the tabs. The stored value is neither read nor
  // changed in this case.
  if (deviceOnly) {
    return (
      <FieldNote label="Connect from">
        This device. The Tembrel service cannot reach your computer or home network, so local models
        and voice servers connect straight from this device (on a phone, keep it on the same Wi-Fi).
      </FieldNote>
    );
  }
  // Being signed out doesn't block the server choice; it only changes the hint, which says what to
  // do first.
  const serverHint = serverReady
    ? 'Your server keeps the key and makes the calls. Works on every device you sign in to.'
    : 'Sign in to your Tembrel server first (Settings > Account).';
  return (
    <Field
      id={id}
      label="Connect from"
      hint={
        value === 'server'
          ? serverHint
          : 'Calls go straight from this device. Best for models on your own network.'
      }
    >
      <Tabs
        id={id}
        label="Connect from"
        variant="segmented"
        items={roads}
        value={value}
        onChange={onChange}
      />
    </Field>
  );
}
