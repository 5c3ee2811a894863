/*
 * Adds or edits one brain in a sheet. Without a draft it shows the picker; picking a preset
 * creates the draft and brings up the form. The fields send patches to one change function, and
 * the form reads back the edited brain derived from the draft. Testing uses that derived brain,
 * while saving tidies the draft first and stores it. Deleting also frees the hosts that used the
 * brain.
 */
import { useState } from 'react';
import { Button, Slider, StatusLine } from '@/components';
import {
  type BrainPreset,
  effectiveRunsOn,
  findBrainPreset,
  isRealBrain,
  roadOf,
} from '@/core/brains';
import type { Brain } from '@/core/db';
import { isDesktop } from '@/core/platform';
import {
  devicesStore,
  hostsStore,
  knownDeviceName,
  providersStore,
  useMyDeviceId,
  useOnlineEdition,
} from '@/stores';
import { PlacementFields } from '../placement/placementFields';
import { privateAddressPattern } from '../privateAddress';
import { AddressFields, ApiKeyField } from '../providerFields';
import { ProviderSheet } from '../providerSheet';
import { IncludedPanel } from '../usage/includedPanel';
import {
  type BrainDraft,
  brainDraftFromPreset,
  brainToSave,
  defaultTemperature,
} from './brainDraft';
import { BrainPicker } from './brainPicker';
import { useBrainTest } from './brainTest';
import { ChatGPTBrainForm, RemoteChatGPTBrainForm } from './chatgpt/planForm';
import type { ChatGPTPlan } from './chatgpt/useChatGPTPlan';
import { welcomeBrain } from './firstBrain';
import { ModelField } from './modelField';

export interface BrainRequest {
  /** To edit; otherwise a new one is added. */
  brain?: Brain;
  /** What a new one starts from, in place of the choice. */
  start?: BrainPreset;
}

/**
 * The request is spread into the props: a brain means editing, a start skips the picker, and
 * neither opens the picker.
 */
interface BrainSheetProps extends BrainRequest {
  open: boolean;
  onClose(): void;
  cg: ChatGPTPlan;
}

export function BrainSheet({ open, onClose, brain, start, cg }: BrainSheetProps) {
  // The initial value is read on mounting only, so showing another brain takes a new key on this
  // component. If both are given, the brain wins over the start.
  const [draft, setDraft] = useState<BrainDraft | undefined>(
    brain ?? (start && brainDraftFromPreset(start)),
  );
  const test = useBrainTest();
  const online = useOnlineEdition();
  const me = useMyDeviceId();

  if (!draft) {
    return (
      <ProviderSheet
        open={open}
        onClose={onClose}
        title="Add a brain"
        description="Pick where your hosts think. You can add as many as you like."
      >
        <BrainPicker
          withPlan={cg.serverOn}
          onPick={(preset) => setDraft(brainDraftFromPreset(preset))}
        />
      </ProviderSheet>
    );
  }

  // Looked up from the draft on each render, so it follows the picker without a state of its own.
  const preset = findBrainPreset(draft.preset);
  const deviceOnly =
    online && (preset?.group === 'local' || privateAddressPattern.test(draft.baseUrl ?? ''));
  // Fills the draft up to a full Brain for the fields and the test. The placeholders come first,
  // so a saved brain keeps its own id and times. runsOn comes last, so the effective placement
  // replaces the one in the draft. Saving starts from the draft, which keeps the id 'draft' of a
  // new brain out of the store.
  const edited: Brain = {
    id: 'draft',
    createdAt: 0,
    updatedAt: 0,
    ...draft,
    runsOn: effectiveRunsOn('brain', draft, me, isDesktop),
  };
  const onPlan = draft.kind === 'chatgpt';
  // A plan brain that takes the device road uses the sign-in of another computer, so the
  // connection known here says nothing about it.
  const elsewhere = onPlan && roadOf(edited) === 'device';
  // Blocks both Test and Save. While the status is still unknown it counts as not connected.
  const planMissing = onPlan && !elsewhere && !cg.status?.connected;
  // Works on the latest draft, not the one from this render, so two quick patches both land. A
  // draft that back has cleared stays cleared.
  const change: BrainFieldsProps['onChange'] = (patch) =>
    setDraft(
      (draft) => draft && { ...draft, ...(typeof patch === 'function' ? patch(draft) : patch) },
    );

  const tryOut = async () => {
    await test.run(edited);
    // The answer may have been that the plan's limit is reached.
    if (onPlan) await cg.refresh();
  };

  const save = async () => {
    // Says why in words, in case save is called although the form is marked incomplete.
    if (planMissing) throw new Error('Continue with ChatGPT first');
    // The list is taken before saving, so welcomeBrain can compare the new brain with what was
    // there earlier.
    const { brains, saveBrain } = providersStore.getState();
    const { runsOn } = edited;
    // brainToSave throws when something is missing, which rejects save before onClose, and the
    // sheet stays open.
    const saved = await saveBrain(brainToSave({ ...draft, runsOn }, { preset, deviceOnly }));
    onClose();
    await welcomeBrain(saved, brains);
  };

  // Without a draft the picker returns. Clearing the test also drops an answer still on its way,
  // which would otherwise show up under the next brain.
  const back = () => {
    setDraft(undefined);
    test.clear();
  };

  return (
    <ProviderSheet
      open={open}
      onClose={onClose}
      {...sheetTexts(draft, brain, preset)}
      form={{
        noun: 'brain',
        onDelete: brain && (() => removeWithHosts(brain, onClose)),
        onBack: back,
        onSave: save,
        incomplete: planMissing || (onPlan && !draft.model.trim()),
        action: (
          <Button icon="plug-zap" loading={test.busy} disabled={planMissing} onClick={tryOut}>
            Test
          </Button>
        ),
      }}
    >
      {onPlan && <PlanFields brain={edited} elsewhere={elsewhere} cg={cg} onChange={change} />}
      <BrainFields brain={edited} saved={brain} deviceOnly={deviceOnly} onChange={change} />
      {test.busy && <StatusLine tone="muted">Asking the model to say hello...</StatusLine>}
      {test.result && (
        <StatusLine tone={test.result.ok ? 'ok' : 'error'}>
          {test.result.message}
          {test.result.sample && ` “${test.result.sample}”`}
        </StatusLine>
      )}
    </ProviderSheet>
  );
}

/**
 * A saved brain is titled with its stored name, not the draft's, so the title holds still while
 * the name is being typed.
 */
function sheetTexts({ kind }: BrainDraft, brain?: Brain, preset?: BrainPreset) {
  if (kind === 'chatgpt') {
    return {
      title: brain?.name ?? 'Use your ChatGPT plan',
      description: 'Your hosts write their breaks on your ChatGPT plan instead of an API key.',
    };
  }
  if (kind === 'tembrel') {
    return {
      title: brain?.name ?? 'Tembrel AI',
      description: 'Your hosts write every break with it.',
    };
  }
  return {
    title: brain?.name ?? `Connect ${preset?.name ?? 'a brain'}`,
    description: preset?.note ?? 'Any OpenAI-compatible server works.',
  };
}

/**
 * Deletes a brain after a question that names the hosts losing it. On a no, nothing changes and
 * the sheet stays open.
 */
async function removeWithHosts(brain: Brain, onDone: () => void): Promise<void> {
  const { hosts, save } = hostsStore.getState();
  // Collected before the removal and used twice, for the question and for the hosts to free
  // afterwards.
  const thinking = hosts.filter(({ brainId }) => brainId === brain.id);
  const names = thinking.map(({ name }) => name).join(', ');
  const question = names
    ? `${names} use this brain and will read scripted lines until you pick another. Delete it?`
    : `Delete ${brain.name}?`;
  if (!confirm(question)) return;
  // The brain goes first: if this fails, the hosts keep their brainId. After it each host is saved
  // in turn with null, so none points to a brain that is gone.
  await providersStore.getState().removeBrain(brain.id);
  for (const host of thinking) await save({ ...host, brainId: null });
  onDone();
}

interface BrainFieldsProps {
  /** As edited. */
  brain: Brain;
  /**
   * The stored version, for PlacementFields; absent when a new brain is added.
   */
  saved?: Brain;
  deviceOnly: boolean;
  /**
   * The function form gets the draft of that moment. The model field needs it, as its next value
   * is worked out from the current model.
   */
  onChange(patch: Partial<Brain> | ((draft: BrainDraft) => Partial<Brain>)): void;
}

function BrainFields({ brain, saved, deviceOnly, onChange }: BrainFieldsProps) {
  // Filtered outside the selector, so the selector returns the stored array and not a new one on
  // each call.
  const brains = providersStore((state) => state.brains).filter(isRealBrain);
  return (
    <>
      {brain.kind === 'tembrel' && <IncludedPanel kind="brain" />}
      {(brain.kind === 'openai' || brain.kind === 'anthropic') && (
        <ServerFields brain={brain} onChange={onChange} />
      )}
      <PlacementFields
        kind="brain"
        provider={brain}
        saved={saved}
        providers={brains}
        deviceOnly={deviceOnly}
        onChange={onChange}
      />
    </>
  );
}

interface PlanFieldsProps extends Pick<BrainFieldsProps, 'brain' | 'onChange'> {
  /** Whether another computer is signed in to ChatGPT for this brain. */
  elsewhere: boolean;
  cg: ChatGPTPlan;
}

function PlanFields({ brain, elsewhere, cg, onChange }: PlanFieldsProps) {
  // Undefined when the device has no known name; the form then says 'your computer'.
  const computer = devicesStore((state) => knownDeviceName(state, brain.runsOn?.deviceId ?? ''));
  return elsewhere ? (
    <RemoteChatGPTBrainForm draft={brain} set={onChange} computer={computer ?? 'your computer'} />
  ) : (
    <ChatGPTBrainForm cg={cg} draft={brain} set={onChange} />
  );
}

/**
 * The lower bound belongs to the next word: 0.5 is Balanced and 1.05 is Wild. The default of 0.9
 * reads Balanced.
 */
const creativityWord = (temperature: number) =>
  temperature < 0.5 ? 'Focused' : temperature < 1.05 ? 'Balanced' : 'Wild';

/**
 * For the openai and anthropic kinds. The preset supplies hints such as the key link and default
 * model; without one, those stay undefined.
 */
function ServerFields({ brain, onChange }: Pick<BrainFieldsProps, 'brain' | 'onChange'>) {
  const preset = findBrainPreset(brain.preset);
  return (
    <>
      <AddressFields provider={brain} example="http://192.168.1.20:11434/v1" onChange={onChange} />
      <ApiKeyField
        value={brain.apiKey ?? ''}
        keyUrl={preset?.keyUrl}
        required={preset?.keyRequired}
        onChange={(apiKey) => onChange({ apiKey })}
      />
      <ModelField
        brain={brain}
        defaultModel={preset?.defaultModel}
        onChange={(next) => onChange(({ model }) => ({ model: next(model) }))}
      />
      <Slider
        showLabel
        thumb
        label="Creativity"
        min={0}
        max={1.5}
        step={0.05}
        value={brain.temperature ?? defaultTemperature}
        format={creativityWord}
        onChange={(temperature) => onChange({ temperature })}
      />
    </>
  );
}
