/*
 * Lets the user create or change one station and put it on air. The form shows a draft, and its
 * sections hand back patches that go into it; the edits reach the stations store when store runs.
 * Saving and going on air both use store, which validates with ready, saves, settles the draft
 * and, for a new station, moves to its own address. The radio is loaded on demand and hears of a
 * change after the save has succeeded.
 */
import { useState } from 'react';
import {
  Button,
  EmptyState,
  FormGrid,
  FormSection,
  navigate,
  Page,
  runAction,
  type ScreenProps,
  StationArt,
  StationDial,
  SwatchPicker,
  TextArea,
  TextField,
  toast,
} from '@/components';
import type { Station } from '@/core/db';
import { canonicalJson } from '@/core/text';
import {
  hostsByIds,
  hostsStore,
  loadRadio,
  radioStore,
  stationsStore,
  stopRadio,
  useStation,
} from '@/stores';
import { useOneAction } from '../../settings/oneAction';
import { arrived, useDraft } from '../draft';
import { EditorEnd } from '../editorEnd';
import { HostLineup } from './hostLineup';
import { MusicSources } from './musicSources';
import { defaultFrequency, newStation, stationColors } from './newStation';
import { NewsFeedsEditor } from './newsFeedsEditor';
import { ShowMemorySheet } from './showMemorySheet';
import { SegmentToggles, TalkSettings } from './talkSettings';
import './stationEditor.css';

export function StationEdit({ params: { id = '' } }: ScreenProps) {
  const isNew = id === 'new';
  const stored = useStation(id);
  const run = useOneAction();
  const stationsReady = stationsStore(({ ready }) => ready);
  // Undefined until the hosts are loaded, which holds the draft back: a new station is built from
  // them.
  const hosts = hostsStore(({ hosts, ready }) => (ready ? hosts : undefined));
  // A station that is tuned in but stopped does not count, so its id is passed on only while onAir
  // is true.
  const onAirId = radioStore(({ onAir, stationId }) => (onAir ? stationId : undefined));
  const [starting, setStarting] = useState(false);
  const [showsMemory, setShowsMemory] = useState(false);
  const { draft, from, dirty, change, settle } = useDraft(
    () => hosts && (isNew ? newStation(hosts) : stored),
  );

  // This return has to stay below the hooks, which React needs in the same order on each render.
  // The not-found text waits until the stations are ready, so a station still loading shows an
  // empty page.
  if (!draft) {
    return (
      <Page back="/stations" title="Station" width="narrow">
        {stationsReady && !stored && !isNew && (
          <EmptyState
            icon="stations"
            title="Station not found"
            description="It may have been deleted."
          />
        )}
      </Page>
    );
  }

  const onAir = onAirId === draft.id;
  const frequency = draft.frequency || defaultFrequency;

  const store = async (): Promise<Station> => {
    // ready throws before save is called, so an incomplete draft leaves the store as it was. A new
    // station has no earlier state to pass along, hence undefined.
    const saved = await stationsStore.getState().save(ready(draft), isNew ? undefined : from);
    settle(saved, draft);
    if (isNew) {
      // The new address makes this page look the station up by its id, so the store must list it
      // first. Replacing the history entry keeps Back from returning to the form for a new
      // station.
      await arrived(stationsStore, ({ stations }) => stations, saved.id);
      navigate(`/stations/${saved.id}`, { replace: true });
    }
    return saved;
  };

  const save = () =>
    run(async () => {
      const before = stored?.sources;
      const saved = await store();
      toast.success(isNew ? `${saved.name} is on the dial` : 'Station saved');
      if (!onAir) return;
      const radio = await loadRadio();
      // Renaming a station leaves its sources equal, so the radio reloads; adding liked songs
      // makes them differ, and the station starts again with the new music.
      if (canonicalJson(before) === canonicalJson(saved.sources)) await radio.reload();
      else await radio.start(saved.id, { restart: true });
    });

  const goOnAir = async () => {
    setStarting(true);
    await runAction(async () => {
      // An unchanged station starts straight from the draft. Otherwise store goes first, and if it
      // throws, start is not reached.
      const station = isNew || dirty ? await store() : draft;
      await (await loadRadio()).start(station.id);
    });
    setStarting(false);
  };

  const stop = () => runAction(stopRadio);

  const remove = () =>
    runAction(async () => {
      if (!confirm(`Delete ${draft.name || 'this station'}? Your songs and hosts stay.`)) return;
      // Stopping comes first, so the radio is not left playing a station that has been removed.
      if (onAir) await stopRadio();
      await stationsStore.getState().remove(draft.id);
      navigate('/stations', { replace: true });
    });

  return (
    <Page
      back="/stations"
      eyebrow={isNew ? 'New station' : `${frequency} FM`}
      title={draft.name || (isNew ? 'Create a station' : 'Station')}
      subtitle={draft.description || 'Music, hosts and what they talk about.'}
      tint={draft.color}
      width="narrow"
      actions={<StationArt color={draft.color} frequency={frequency} size={56} radius={12} />}
    >
      <div className="qn-station-actions">
        {onAir ? (
          <Button icon="stop" onClick={stop}>
            Stop the station
          </Button>
        ) : (
          <Button variant="primary" icon="play" loading={starting} onClick={goOnAir}>
            Go on air
          </Button>
        )}
        {!isNew && (
          <>
            <Button
              variant="ghost"
              icon="history"
              onClick={() => navigate(`/on-air?station=${draft.id}`)}
            >
              On-air history
            </Button>
            <Button variant="ghost" icon="book-open" onClick={() => setShowsMemory(true)}>
              Show Memory
            </Button>
          </>
        )}
      </div>
      <OnTheDial station={draft} onChange={change} />
      <MusicSources sources={draft.sources} onChange={(sources) => change({ sources })} />
      <HostLineup hostIds={draft.hostIds} onChange={(hostIds) => change({ hostIds })} />
      <TalkSettings
        station={draft}
        live={draft.sources.some(({ kind }) => kind === 'stream')}
        onChange={change}
      />
      <SegmentToggles segments={draft.segments} onChange={(segments) => change({ segments })} />
      <NewsFeedsEditor
        feeds={draft.newsFeeds}
        newsOn={draft.segments.news}
        onChange={(newsFeeds) => change({ newsFeeds })}
      />
      <EditorEnd
        what="station"
        isNew={isNew}
        dirty={dirty}
        onRemove={remove}
        onDiscard={stored && (() => settle(stored))}
        onSave={save}
      />
      <ShowMemorySheet station={draft.id} open={showsMemory} close={() => setShowsMemory(false)} />
    </Page>
  );
}

/** The station as it is stored; fails with a sentence where something is missing. */
function ready(station: Station): Station {
  if (station.sources.length === 0) throw new Error('Pick at least one music source');
  const { hosts } = hostsStore.getState();
  // The ids are looked up among the hosts now in the store, and the ids that come back are the
  // ones saved. If there are none, the save fails.
  const hostIds = hostsByIds(hosts, station.hostIds).map(({ id }) => id);
  if (hostIds.length === 0) throw new Error('Put at least one host on the mic');
  // The description is taken out of the rest and put back trimmed when something remains, so one
  // made of mere spaces leaves the key out altogether.
  const { description, ...rest } = station;
  const frequency = station.frequency || defaultFrequency;
  return {
    ...rest,
    hostIds,
    frequency,
    name: station.name.trim() || `Tembrel ${frequency}`,
    ...(description?.trim() && { description: description.trim() }),
  };
}

interface OnTheDialProps {
  station: Station;
  onChange(patch: Partial<Station>): void;
}

function OnTheDial({ station, onChange }: OnTheDialProps) {
  const frequency = station.frequency || defaultFrequency;
  // A colour outside the fixed choices is added as 'Current', so the picker can still show what
  // the station has.
  const known = stationColors.some(({ value }) => value === station.color);
  const colors = [...stationColors, ...(known ? [] : [{ value: station.color, label: 'Current' }])];
  // What is typed as the frequency loses everything but digits and dots and is cut to five
  // characters: '101.75 FM' becomes '101.7'.
  return (
    <FormSection
      className="qn-on-the-dial"
      title="On the dial"
      description="How the station looks in your list and on the lock screen."
    >
      <StationDial frequency={frequency} />
      <FormGrid>
        <TextField
          label="Name"
          placeholder={`Tembrel ${frequency}`}
          maxLength={32}
          value={station.name}
          onChange={(name) => onChange({ name })}
        />
        <TextField
          label="Frequency"
          inputMode="decimal"
          placeholder={defaultFrequency}
          hint="Just for show"
          value={station.frequency}
          onChange={(text) => onChange({ frequency: text.replace(/[^\d.]/g, '').slice(0, 5) })}
        />
      </FormGrid>
      <TextArea
        label="Description"
        rows={2}
        autoResize
        maxLength={140}
        placeholder="Easy mornings with Maya and Jules"
        value={station.description ?? ''}
        onChange={(description) => onChange({ description })}
      />
      <SwatchPicker
        label="Colour"
        options={colors.map((color) => ({ ...color, css: color.value }))}
        value={station.color}
        onChange={(color) => onChange({ color })}
      />
    </FormSection>
  );
}
