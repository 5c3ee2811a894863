/*
 * A form for one decision connection that keeps no state of its own. Each edit goes up through
 * onChange as a whole new connection and comes back down as a prop. Testing and saving are left to
 * the caller, whose busy value says which of them runs and so which button spins and which ones
 * are blocked.
 */
import { AccountActions, Button, Select, TextField } from '@/components';
import { type DecisionConnection, type DecisionKind, decisionKinds } from '@/core/brains';
import { ApiKeyField } from '../providerFields';
import { decisionKindLabels } from './decisionTest';

/**
 * The kinds on offer here, in menu order. DecisionKind has others, such as "off" and "included",
 * that can't be chosen in this form.
 */
const kinds: readonly DecisionKind[] = ['openai', 'yat', 'compatible', 'chat'];
/**
 * In milliseconds. The usual value is only displayed while the connection has no timeout; it isn't
 * written into it until the field is edited.
 */
const timeouts = { usual: 3500, min: 300, max: 15_000 };

interface ConnectionEditorProps {
  connection: DecisionConnection;
  /** "test", "save" or what else runs on the page. */
  busy: string | undefined;
  onChange(connection: DecisionConnection): void;
  onTest(): void;
  onSave(): void;
  onCancel(): void;
}

export function ConnectionEditor({
  connection,
  busy,
  onChange,
  onTest,
  onSave,
  onCancel,
}: ConnectionEditorProps) {
  // Picking another protocol keeps only the id and takes the rest from decisionKinds, so a typed
  // name, model or key doesn't carry over to the new kind. The empty defaults keep the text fields
  // controlled.
  const { id, kind, name = '', base, model, key = '', timeoutMs, skipReasoning } = connection;
  const change = (patch: Partial<DecisionConnection>) => onChange({ ...connection, ...patch });
  // True while something else runs. With busy as "test", the test button spins, and Save and
  // Cancel are disabled; with any other value, such as a third action on the page, both Test and
  // Save are disabled.
  const isResting = (what: string) => busy !== undefined && busy !== what;
  // These kinds show the address field and may go without a key; for the others the key is
  // required.
  const isOwnServer = kind === 'compatible' || kind === 'chat';
  return (
    <div className="qn-decisions-editor">
      <Select
        label="Provider protocol"
        autoFocus
        value={kind}
        options={kinds.map((value) => ({ value, label: decisionKindLabels[value] }))}
        onChange={(kind) => onChange({ id, kind, ...decisionKinds[kind] })}
      />
      <TextField label="Connection name" value={name} onChange={(name) => change({ name })} />
      {isOwnServer && (
        <TextField
          label="Server base URL (including /v1)"
          placeholder="http://localhost:8000/v1"
          inputMode="url"
          value={base}
          // A key belongs to the server it was typed for.
          onChange={(base) => change({ base, key: undefined })}
        />
      )}
      <TextField label="Model ID" value={model} onChange={(model) => change({ model })} />
      <TextField
        label="Decision timeout (ms)"
        type="number"
        min={timeouts.min}
        max={timeouts.max}
        hint="Shorter waits protect airtime. A local model may need longer to load."
        value={String(timeoutMs ?? timeouts.usual)}
        onChange={(text) => change({ timeoutMs: Number(text) })}
      />
      {kind === 'chat' && (
        <Select
          label="Decision model reasoning"
          value={skipReasoning ? 'none' : 'default'}
          options={[
            { value: 'default', label: 'Provider default' },
            { value: 'none', label: 'Request no reasoning (faster, if supported)' },
          ]}
          onChange={(choice) => change({ skipReasoning: choice === 'none' })}
        />
      )}
      <ApiKeyField
        value={key}
        required={!isOwnServer}
        note="Stored on this device; never included in a backup."
        onChange={(key) => change({ key })}
      />
      <AccountActions>
        <Button loading={busy === 'test'} disabled={isResting('test')} onClick={onTest}>
          Test connection
        </Button>
        <Button
          variant="primary"
          loading={busy === 'save'}
          disabled={isResting('save')}
          onClick={onSave}
        >
          Save and use
        </Button>
        <Button variant="ghost" disabled={busy !== undefined} onClick={onCancel}>
          Cancel
        </Button>
      </AccountActions>
    </div>
  );
}
