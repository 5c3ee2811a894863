/*
 * Draws two sections of the station form: how much the hosts talk, and which topics they touch.
 * Neither keeps a copy of the values; the controls show what the props say and report a change
 * upward, so they depend on the parent passing the new value back. TalkSettings reports a patch of
 * one field, while SegmentToggles reports the whole set of switches.
 */
import { useId } from 'react';
import { Field, FormSection, Slider, Tabs, Toggle } from '@/components';
import type { SegmentKey, SegmentSwitches, Station } from '@/core/db';
import { getTalkMix } from '@/core/radio';
import { segmentList } from '../segments';
import { SwitchRow } from './switchRow';
import './talkSettings.css';

/**
 * The value is what the station stores and what the hint is looked up by; as const keeps the
 * literal values, so the tabs can report a length that the station's type accepts.
 */
const talkLengthOptions = [
  { value: 'short', label: 'Short', hint: 'One or two quick lines, about 10 seconds.' },
  { value: 'normal', label: 'Normal', hint: 'Three or four lines, about 25 seconds.' },
  {
    value: 'long',
    label: 'Long',
    hint: 'Five to eight lines, a real conversation of up to a minute.',
  },
] as const;

/** From the songs to the listener's day. */
const talkMixLevels = [
  {
    label: 'Music',
    hint: 'Mostly the songs: what just played and what is next. Your day only when something is due.',
  },
  {
    label: 'Mostly music',
    hint: 'The songs come first; your day, the news and the weather now and then.',
  },
  { label: 'Even', hint: 'Songs and your day about evenly. Every song is introduced.' },
  {
    label: 'More my day',
    hint: 'Your calendar, reminders, mail and news in every break. Every song is introduced; the last one is named now and then.',
  },
  {
    label: 'My day',
    hint: 'A personal show: your day comes first, the songs get one short line.',
  },
] as const;

interface TalkSettingsProps {
  station: Station;
  /** An internet radio stream has no song ends. */
  live: boolean;
  onChange(patch: Partial<Station>): void;
}

/**
 * The slider's number read as songs: 1 gives 'Every song', 3 gives '3 songs'.
 */
const songsApart = (songs: number) => (songs === 1 ? 'Every song' : `${songs} songs`);
/**
 * The same number read as time, four minutes to a song: 3 gives '12 minutes', and the result does
 * not fall below 4.
 */
const minutesApart = (songs: number) => `${Math.max(4, 4 * songs)} minutes`;

/**
 * The music level is stored as a fraction and shown as a percentage: 0.3 shows as 30, and moving
 * the slider to 32 reports 0.32. Rounding clears the stray decimals that the multiplication can
 * leave, as with 0.28.
 */
export function TalkSettings({ station, live, onChange }: TalkSettingsProps) {
  const lengthId = useId();
  // The level is both the slider's position and the index into talkMixLevels, so the slider's
  // range of 0 to 4 must stay in step with that list's five entries.
  const mix = getTalkMix(station);
  // A length that matches no option leaves this undefined, and the field then has no hint.
  const length = talkLengthOptions.find(({ value }) => value === station.talkLength);

  // With a stream, the same talkEvery value is shown in minutes, and the intro and shuffle
  // switches are left out; hiding them does not change their stored values.
  return (
    <FormSection
      title="Talk"
      description={
        live
          ? 'A radio stream has no song ends, so the hosts break in on a timer.'
          : 'How often and how long the hosts talk between songs.'
      }
    >
      <Slider
        showLabel
        thumb
        label={live ? 'Break in every' : 'Talk every'}
        min={1}
        max={10}
        step={1}
        value={station.talkEvery}
        format={live ? minutesApart : songsApart}
        onChange={(talkEvery) => onChange({ talkEvery })}
      />
      <Field id={lengthId} label="How long they talk" hint={length?.hint}>
        <Tabs
          id={lengthId}
          label="How long they talk"
          variant="segmented"
          items={talkLengthOptions}
          value={station.talkLength}
          onChange={(talkLength) => onChange({ talkLength })}
        />
      </Field>
      <div className="qn-talk-mix">
        <Slider
          showLabel
          thumb
          label="Talk mix"
          min={0}
          max={4}
          step={1}
          value={mix}
          format={(level) => talkMixLevels[level]?.label ?? ''}
          onChange={(talkMix) => onChange({ talkMix })}
        />
        <p className="qn-talk-mix__ends" aria-hidden="true">
          <span>Music</span>
          <span>My day</span>
        </p>
        <p>{talkMixLevels[mix]?.hint}</p>
      </div>
      <Slider
        showLabel
        thumb
        label="Music under the voices"
        min={0}
        max={60}
        step={2}
        value={Math.round(station.duckLevel * 100)}
        format={(percent) => (percent === 0 ? 'Silent' : `${percent}%`)}
        onChange={(percent) => onChange({ duckLevel: percent / 100 })}
      />
      {!live && (
        <>
          <Toggle
            label="Talk over the intro"
            description="The last line plays over the first seconds of the next song, like real radio."
            checked={station.talkOverIntro}
            onChange={(talkOverIntro) => onChange({ talkOverIntro })}
          />
          <Toggle
            label="Shuffle"
            description="Mix the songs up. Off plays them in order."
            checked={station.shuffle}
            onChange={(shuffle) => onChange({ shuffle })}
          />
        </>
      )}
    </FormSection>
  );
}

/**
 * The Record type demands a hint for each SegmentKey, so a new key without one fails type
 * checking.
 */
const segmentHints: Record<SegmentKey, string> = {
  songs: 'Intros, outros and trivia',
  time: 'Good morning, late nights',
  weather: 'Now and later today',
  calendar: 'What is coming up next',
  email: 'Light mentions, never the content',
  news: 'Headlines from your feeds',
  lifeEvents: 'Birthdays, anniversaries',
  notes: 'Notes you or your AI apps left',
  reminders: 'Said once, when they are due',
  funFacts: 'Little stories and facts',
};

interface SegmentTogglesProps {
  segments: SegmentSwitches;
  onChange(segments: SegmentSwitches): void;
}

/**
 * Each switch copies the current set and overwrites its own key, so the other topics keep their
 * values.
 */
export function SegmentToggles({ segments, onChange }: SegmentTogglesProps) {
  return (
    <FormSection
      title="What they talk about"
      description="Topics rotate, so nothing is repeated too soon."
    >
      <div className="qn-segments">
        {segmentList.map(({ key, label, icon }) => (
          <SwitchRow
            key={key}
            icon={icon}
            size="sm"
            label={label}
            description={segmentHints[key]}
            checked={segments[key]}
            onChange={(on) => onChange({ ...segments, [key]: on })}
          />
        ))}
      </div>
    </FormSection>
  );
}
