/*
 * Collects the login of one IMAP mailbox and lets the listener test it before saving. The draft
 * lives in one form object, and picking a provider or flipping the TLS switch fills several of its
 * fields at once. Each render derives given from that draft, and both buttons send it: Test goes
 * straight to the server, Save goes through the parent's onSave and ends in onSaved when all steps
 * worked. A blank password is left out of what is sent, and the field is required unless server
 * and user name still match the saved account.
 */
import { type FormEvent, useRef, useState } from 'react';
import {
  AccountActions,
  AccountHint,
  Button,
  errorText,
  Hint,
  runAction,
  Select,
  StatusLine,
  TextField,
  Toggle,
  toast,
} from '@/components';
import { googleApi, type ImapSettings } from '@/core/server';
import { enableEmailSegment } from './enableEmailSegment';

const imapPresets = [
  { value: 'custom', label: 'Other (enter the server)' },
  {
    value: 'fastmail',
    label: 'Fastmail',
    host: 'imap.fastmail.com',
    note: 'Use an app password from Settings, Privacy & Security.',
  },
  {
    value: 'icloud',
    label: 'iCloud Mail',
    host: 'imap.mail.me.com',
    note: 'Use an app-specific password from account.apple.com.',
  },
  {
    value: 'outlook',
    label: 'Outlook / Microsoft 365',
    host: 'outlook.office365.com',
    note: 'Needs IMAP turned on and an app password.',
  },
  {
    value: 'yahoo',
    label: 'Yahoo Mail',
    host: 'imap.mail.yahoo.com',
    note: 'Use an app password from Account security.',
  },
  {
    value: 'gmail',
    label: 'Gmail (prefer Google above)',
    host: 'imap.gmail.com',
    note: 'Needs 2-step verification and an app password.',
  },
];

/**
 * Filled in by the presets and the TLS switch: 993 is the usual port for IMAP over TLS, 143 the
 * one without. The port field can still be changed afterwards.
 */
const securePort = 993;
const plainPort = 143;

export const testText = ({ unread = 0 }: { unread?: number }): string =>
  `It works: ${unread} unread in the inbox.`;

/**
 * The draft has a value for each field, so the inputs stay controlled; a password not typed is an
 * empty string here, not a missing key.
 */
type Form = Required<ImapSettings>;

/**
 * Shared by the server and user name fields: phone keyboards must not capitalise or correct them,
 * and neither may be left empty.
 */
const typedName = {
  autoCapitalize: 'none',
  autoCorrect: 'off',
  spellCheck: false,
  required: true,
} as const;

interface ImapFormProps {
  /** The saved mailbox, whose password only the server knows. */
  account: ImapSettings | undefined;
  /** Gives the number of unread messages. */
  onSave(form: ImapSettings): Promise<number>;
  /**
   * Called only after onSave and enableEmailSegment have both gone through.
   */
  onSaved(): void;
  onCancel(): void;
}

export function ImapForm({ account, onSave, onSaved, onCancel }: ImapFormProps) {
  const [form, setForm] = useState<Form>(() => ({
    host: account?.host ?? '',
    port: account?.port ?? securePort,
    secure: account?.secure ?? true,
    user: account?.user ?? '',
    password: '',
  }));
  // Isn't worked out from the saved host, so editing an account starts on the custom entry and
  // shows no provider note until one is picked.
  const [provider, setProvider] = useState('custom');
  const [testing, setTesting] = useState(false);
  const [saving, setSaving] = useState(false);
  /** Holds for the form as it was tried. */
  const [tried, setTried] = useState<{ form: Form; tone: 'ok' | 'error'; text: string }>();
  const element = useRef<HTMLFormElement>(null);

  // Merges into the newest state and makes a new object each time. The identity check tried?.form
  // === form relies on that to hide a test result as soon as a field changes.
  const change = (changed: Partial<Form>) => setForm((now) => ({ ...now, ...changed }));
  const preset = imapPresets.find(({ value }) => value === provider);
  // Trimmed copies are compared and sent, while the field itself keeps what was typed.
  const host = form.host.trim();
  const user = form.user.trim();
  // The saved password is for the saved login: another server must never be tried with it.
  const keepsPassword = account?.host === host && account.user === user;
  // Splits the password off so that an empty one leaves no key at all in given. With host "
  // imap.example.com " and no password, given holds host "imap.example.com", port, secure and
  // user.
  const { password, ...login } = form;
  const given = { ...login, host, user, ...(password && { password }) };

  const test = async () => {
    // Test doesn't go through the form's submit, so the browser's field checks are asked for here;
    // a missing field is pointed out and nothing is sent.
    if (!element.current?.reportValidity()) return;
    setTesting(true);
    setTried(undefined);
    try {
      // Here form is the draft from when the test began. If a field changes before the server
      // answers, the result is stored with the old object and isn't shown.
      setTried({ form, tone: 'ok', text: testText(await googleApi.imap.test(given)) });
    } catch (error) {
      setTried({ form, tone: 'error', text: errorText(error) });
    }
    setTesting(false);
  };
  const save = async (event: FormEvent) => {
    event.preventDefault();
    // Drops a second submit, for example by the Enter key, while a save is running.
    if (saving) return;
    setSaving(true);
    const saved = await runAction(async () => {
      const unread = await onSave(given);
      toast.success('Mailbox connected', `${unread} unread`);
      await enableEmailSegment();
    });
    setSaving(false);
    // After a failure the form stays as it is, with everything that was typed, for another try.
    if (saved) onSaved();
  };

  return (
    <form ref={element} className="qn-connections__form" onSubmit={save}>
      <Select
        label="Provider"
        autoFocus={account !== undefined}
        value={provider}
        options={imapPresets}
        onChange={(value) => {
          setProvider(value);
          // Picking iCloud sets the host to imap.mail.me.com, the port to 993 and TLS on, all in
          // one change. The custom entry has no host, so the fields keep what they had.
          const host = imapPresets.find((one) => one.value === value)?.host;
          if (host) change({ host, port: securePort, secure: true });
        }}
      />
      <div className="qn-connections__pair">
        <TextField
          label="IMAP server"
          {...typedName}
          placeholder="imap.example.com"
          value={form.host}
          onChange={(host) => change({ host })}
        />
        <TextField
          label="Port"
          inputMode="numeric"
          value={form.port || ''}
          onChange={(port) => change({ port: Number(port.replace(/\D/g, '')) })}
        />
      </div>
      <div className="qn-connections__pair qn-connections__pair--even">
        <TextField
          label="User name"
          {...typedName}
          autoComplete="username"
          value={form.user}
          onChange={(user) => change({ user })}
        />
        <TextField
          label="Password"
          type="password"
          autoComplete="new-password"
          placeholder={keepsPassword ? 'Unchanged' : undefined}
          required={!keepsPassword}
          value={form.password}
          onChange={(password) => change({ password })}
        />
      </div>
      <Toggle
        label="Secure connection (TLS)"
        checked={form.secure}
        onChange={(secure) => change({ secure, port: secure ? securePort : plainPort })}
      />
      {preset?.note && <Hint>{preset.note}</Hint>}
      {tried?.form === form && <StatusLine tone={tried.tone}>{tried.text}</StatusLine>}
      <AccountActions>
        <Button type="submit" variant="primary" loading={saving}>
          Save
        </Button>
        <Button loading={testing} onClick={test}>
          Test
        </Button>
        {account && (
          <Button variant="ghost" onClick={onCancel}>
            Cancel
          </Button>
        )}
      </AccountActions>
      <AccountHint>
        The password is stored encrypted on your Tembrel server and never shown again. Read-only:
        Tembrel never sends or deletes mail.
      </AccountHint>
    </form>
  );
}
