/*
 * Creates, edits and deletes a host. HostEdit keeps one draft, and the sections below get it with
 * an onChange that takes only the fields that differ, so nothing reaches the store before Save.
 * Saving first puts the draft in order, then stores it and settles the draft on the result. A new
 * host goes one step further and moves to an address of its own once the store knows it.
 */
import {
  Avatar,
  Button,
  EmptyState,
  FormGrid,
  FormSection,
  Link,
  Notice,
  navigate,
  Page,
  runAction,
  type ScreenProps,
  Select,
  Slider,
  TagInput,
  TextArea,
  TextField,
  toast,
} from '@/components';
import { brainLabel, isRealBrain } from '@/core/brains';
import type { Host } from '@/core/db';
import { hostsStore, providersStore, useHost } from '@/stores';
import { useOneAction } from '../../settings/oneAction';
import { arrived, useDraft } from '../draft';
import { EditorEnd } from '../editorEnd';
import { hostTint } from '../hostCard';
import { AvatarEditor, firstLetter } from './avatarEditor';
import { hostLevels, languageOptions } from './hostWords';
import { newHost } from './newHost';
import { PersonalityStarter } from './personalityStarter';
import { SaySomething } from './saySomething';
import { VoicePicker } from './voicePicker';

/**
 * What a section needs: the draft to show, and a way to hand back a patch. Sections keep no host
 * of their own, so two of them can't disagree.
 */
export interface SectionProps {
  host: Host;
  onChange(patch: Partial<Host>): void;
}

export function HostEdit({ params: { id = '' } }: ScreenProps) {
  // The word "new" in place of an id opens an empty editor; anything else is looked up.
  const isNew = id === 'new';
  const stored = useHost(id);
  const run = useOneAction();
  const hostsReady = hostsStore(({ ready }) => ready);
  const providers = providersStore();
  // The draft can be undefined for a while: a stored host may still be loading, and a new one
  // waits for the providers, from which newHost is made along with the browser's language.
  const { draft, from, dirty, change, settle } = useDraft(() => {
    if (!isNew) return stored;
    return providers.ready ? newHost({ ...providers, language: navigator.language }) : undefined;
  });

  // No draft means either still loading or not there. Only once the hosts are ready, and the id is
  // not "new", may the page say that the host is missing; before that it stays blank under its
  // title.
  if (!draft) {
    return (
      <Page back="/hosts" title="Host" width="narrow">
        {hostsReady && !isNew && (
          <EmptyState icon="hosts" title="Host not found" description="It may have been deleted." />
        )}
      </Page>
    );
  }

  const save = () =>
    run(async () => {
      // An existing host is saved together with the state its draft began from. A new one has no
      // such state and passes undefined. The call to ready comes first and throws on a blank name,
      // so nothing is stored then.
      const saved = await hostsStore.getState().save(ready(draft), isNew ? undefined : from);
      // Settles with the draft that was sent as well as the stored result, since the two can
      // differ, for example by a trimmed name.
      settle(saved, draft);
      toast.success(`${saved.name} is ready for the mic`);
      if (!isNew) return;
      // The page behind the new address looks the host up in the store. Going there before the
      // host has arrived could show "Host not found".
      await arrived(hostsStore, ({ hosts }) => hosts, saved.id);
      // Replaces the entry in the history, so that Back does not return to the empty editor.
      navigate(`/hosts/${saved.id}`, { replace: true });
    });

  const remove = () =>
    runAction(async () => {
      // The draft's name is used in the question, even if it is not saved yet.
      const name = draft.name.trim() || 'this host';
      // Cancelling ends the action here, with the host and the draft untouched.
      if (!confirm(`Delete ${name}? They will leave every station.`)) return;
      await hostsStore.getState().remove(draft.id);
      navigate('/hosts', { replace: true });
    });

  // Shared by the sections that take the whole patch function. VoicePicker hands back only a
  // voice, so it gets a wrapper of its own.
  const section = { host: draft, onChange: change };
  return (
    <Page
      back="/hosts"
      eyebrow={isNew ? 'New host' : 'Host'}
      title={draft.name || (isNew ? 'Design a host' : 'Host')}
      subtitle={draft.tagline || 'Personality, brain and voice.'}
      width="narrow"
      tint={hostTint(draft)}
      actions={<Avatar avatar={draft.avatar} name={draft.name || 'Host'} size={56} />}
    >
      <PersonalityStarter isNew={isNew} host={draft} onApply={change} />
      <Look {...section} />
      <Personality {...section} />
      <BrainChoice {...section} />
      <VoicePicker host={draft} onChange={(voice) => change({ voice })} />
      <SaySomething host={draft} />
      <EditorEnd
        what="host"
        isNew={isNew}
        dirty={dirty}
        onRemove={remove}
        onDiscard={stored && (() => settle(stored))}
        onSave={save}
      />
    </Page>
  );
}

/**
 * Makes a draft fit to be stored, without changing the draft itself. The name " Maya " becomes
 * "Maya", and a letter avatar left empty gets "M". Emojis, photos and letters already typed stay
 * as they are.
 */
function ready(host: Host): Host {
  const name = host.name.trim();
  if (!name) throw new Error('Give your host a name');
  const { avatar } = host;
  // Letters may be empty while editing, where the field shows the first letter as its placeholder.
  // Here that placeholder becomes the real value.
  const unlettered = avatar.kind === 'monogram' && !avatar.value;
  return { ...host, name, avatar: unlettered ? { ...avatar, value: firstLetter(name) } : avatar };
}

function Look({ host, onChange }: SectionProps) {
  return (
    <FormSection title="Look" description="How they show up on the ON AIR strip.">
      <AvatarEditor
        avatar={host.avatar}
        name={host.name}
        onChange={(avatar) => onChange({ avatar })}
      />
      <FormGrid>
        <TextField
          label="Name"
          placeholder="Maya"
          maxLength={24}
          value={host.name}
          onChange={(name) => onChange({ name })}
        />
        <TextField
          label="Tagline"
          placeholder="Your bright start to the day"
          maxLength={60}
          value={host.tagline}
          onChange={(tagline) => onChange({ tagline })}
        />
      </FormGrid>
    </FormSection>
  );
}

/**
 * Levels run from 1 to 5 and their words from index 0, so level 3 shows words[2]. A level without
 * a word shows its number.
 */
function Personality({ host, onChange }: SectionProps) {
  return (
    <FormSection
      title="Personality"
      description="Who they are and how they talk. The more specific, the better they sound."
    >
      <TextArea
        label="Who they are"
        rows={3}
        autoResize
        placeholder="A sunny morning host who loves strong coffee and early walks..."
        value={host.personality}
        onChange={(personality) => onChange({ personality })}
      />
      <TextArea
        label="How they talk"
        rows={2}
        autoResize
        placeholder="Warm, upbeat and quick. Short sentences."
        value={host.style}
        onChange={(style) => onChange({ style })}
      />
      <FormGrid cols={3}>
        {hostLevels.map(({ key, label, words }) => (
          <Slider
            key={key}
            showLabel
            thumb
            label={label}
            min={1}
            max={5}
            step={1}
            value={host[key]}
            format={(level) => words[level - 1] ?? String(level)}
            onChange={(level) => onChange({ [key]: level })}
          />
        ))}
      </FormGrid>
      <TagInput
        label="Catchphrases"
        placeholder="Rise and shine"
        hint="Used now and then, never every break."
        max={4}
        values={host.catchphrases}
        onChange={(catchphrases) => onChange({ catchphrases })}
      />
      <TagInput
        label="Loves talking about"
        placeholder="music trivia, the weather"
        suggestions={['music trivia', 'the day ahead', 'food', 'sports', 'movies', 'travel']}
        max={12}
        values={host.topics}
        onChange={(topics) => onChange({ topics })}
      />
      <TagInput
        label="Never talks about"
        placeholder="politics"
        suggestions={['politics', 'religion', 'sad news']}
        max={12}
        values={host.avoid}
        onChange={(avoid) => onChange({ avoid })}
      />
      <Select
        label="Language"
        options={languageOptions(host)}
        value={host.language}
        onChange={(language) => onChange({ language })}
      />
    </FormSection>
  );
}

function BrainChoice({ host, onChange }: SectionProps) {
  // Filters after the selector and not inside it: a filter makes a new array each time, which the
  // store would take for a change.
  const brains = providersStore((state) => state.brains).filter(isRealBrain);
  const options = brains.map((brain) => ({ value: brain.id, label: brainLabel(brain) }));
  // A host can point to a brain that is no longer in the list. It then counts as unchosen and the
  // prompt appears, but the host's brainId stays until another is picked.
  const chosen = brains.some(({ id }) => id === host.brainId) ? (host.brainId ?? '') : '';

  return (
    <FormSection title="Brain" description="The AI model they think with.">
      {brains.length > 0 ? (
        <Select
          label="Brain"
          options={
            chosen ? options : [{ value: '', label: 'Choose a brain', disabled: true }, ...options]
          }
          value={chosen}
          onChange={(brainId) => onChange({ brainId: brainId || null })}
          hint={
            <>
              Add OpenAI, Claude, Grok, Gemini or a model on your network in{' '}
              <Link to="/settings/brains">Brains</Link>. If the AI is out of reach, too slow or at a
              limit, the scripted fallback reads a few lines so the music never goes quiet.
            </>
          }
        />
      ) : (
        <Notice
          tone="warm"
          icon="audio-lines"
          actions={
            <Button variant="primary" size="sm" onClick={() => navigate('/settings/brains')}>
              Connect an AI
            </Button>
          }
        >
          <b>No AI connected yet.</b> Until you connect one, {host.name.trim() || 'this host'} reads
          short scripted lines (song, time, weather, your day) so the music never goes quiet.
        </Notice>
      )}
    </FormSection>
  );
}
