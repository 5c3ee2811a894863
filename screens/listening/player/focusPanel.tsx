/*
 * Lets the listener narrow the station on air to chosen artists or albums. FocusPanel draws
 * nothing unless a station is on air and allows it; FocusSearch then turns typed text into options
 * from that station's songs. The text field keeps the focus throughout, so FocusSearch handles the
 * keys and the highlight, while FocusOption shows one result and reports a click. A choice by
 * click or by Enter ends in pick, which hands it to addPick and clears the search.
 */
import { type KeyboardEvent, useDeferredValue, useEffect, useId, useRef, useState } from 'react';
import { Artwork, classNames, runAction, TextField } from '@/components';
import type { Station, Track } from '@/core/db';
import { addPick, allowsFocus, type PickResult, samePick, searchPicks } from '@/core/music';
import { countNoun } from '@/core/text';
import { radioStore, useStation, useStationFocus } from '@/stores';
import { FocusChips } from './focusChips';
import { useStationSongs } from './stationSongs';
import './focusPanel.css';

/** Narrows the station on air to some artists or albums. */
export function FocusPanel() {
  // Off air no id is passed on, even if a station is still tuned.
  const station = useStation(radioStore(({ onAir, stationId }) => (onAir ? stationId : undefined)));
  if (!station || !allowsFocus(station)) return null;
  return (
    <section
      className="qn-focus-panel"
      aria-label={`Play only an artist or album on ${station.name}`}
    >
      <FocusSearch key={station.id} station={station} />
      <FocusChips station={station} />
    </section>
  );
}

/**
 * One shared array, so a closed or loading list searches the same reference on every render.
 */
const noSongs: readonly Track[] = [];

/**
 * The panel keys this by station id, so another station starts with an empty field and no leftover
 * highlight or waiting Enter.
 */
function FocusSearch({ station }: { station: Station }) {
  const [query, setQuery] = useState('');
  const [open, setOpen] = useState(false);
  const [chosen, setChosen] = useState(0);
  /** Enter was quicker than the list. */
  const [entered, setEntered] = useState(false);
  const field = useRef<HTMLInputElement>(null);
  const id = useId();
  const songs = useStationSongs(station, open);
  // Picks already made are filtered out below, so an option leaves the list once its pick is in
  // the store.
  const picks = useStationFocus(station.id)?.picks;

  // Typing stays quick; the list catches up.
  const searched = useDeferredValue(query);
  const found = searchPicks(open && songs ? songs : noSongs, searched);
  const isNew = ({ pick }: PickResult) => !picks?.some((other) => samePick(pick, other));
  const groups = [
    { label: 'Artists', options: found.artists.filter(isNew) },
    { label: 'Albums', options: found.albums.filter(isNew) },
  ].filter(({ options }) => options.length > 0);
  const options = groups.flatMap((group) => group.options);
  // The list can shrink under the highlight: with chosen 4 and 3 options left this gives 2. With
  // no options it is -1, which the code below reads as no highlight.
  const active = Math.min(chosen, options.length - 1);
  const optionId = (index: number) => `${id}-${index}`;

  // The focus stays in the field, so the browser does not scroll to the highlighted option by
  // itself. The id is built here instead of with optionId, which is a new function on each render
  // and would run the effect every time.
  useEffect(() => {
    if (open && active >= 0)
      document.getElementById(`${id}-${active}`)?.scrollIntoView({ block: 'nearest' });
  }, [open, active, id]);

  // Does not wait for addPick; the field is cleared at once. Entered must be reset here, because
  // the effect below runs after every render and would otherwise pick the next option too.
  const pick = ({ pick }: PickResult) => {
    void runAction(() => addPick(station.id, pick));
    setEntered(false);
    setQuery('');
    setChosen(0);
    setOpen(false);
    // On a phone the keyboard would hide what changed.
    if (matchMedia('(pointer: coarse)').matches) field.current?.blur();
  };
  // False while songs load or the deferred search lags, for instance when the field says "abc" and
  // the list still answers "ab". Picking then could take an option the listener did not ask for.
  const isCurrent = songs !== undefined && searched === query;
  // Carries out an Enter as soon as the list has caught up. It has no dependency list on purpose:
  // each run sees the options, highlight and pick of the latest render. If the finished list is
  // empty, the Enter is dropped.
  useEffect(() => {
    if (!entered || !isCurrent) return;
    const first = options[active];
    if (first) pick(first);
    else setEntered(false);
  });
  // Opens the list and wraps at both ends. With 3 options, up from 0 gives (0 - 1 + 3) % 3 = 2,
  // and down from 2 gives (2 + 1 + 3) % 3 = 0; adding the length keeps the remainder from being
  // negative.
  const move = (by: number) => {
    setOpen(true);
    if (options.length) setChosen((active + by + options.length) % options.length);
  };
  // Enter only sets a flag, so a quick one and a late one take the same path through the effect
  // above. When the list is current and empty, Enter is not handled here.
  const onKeyDown = (event: KeyboardEvent) => {
    if (event.key === 'ArrowDown') move(1);
    else if (event.key === 'ArrowUp') move(-1);
    else if (event.key === 'Enter' && open && (!isCurrent || options.length)) setEntered(true);
    // The sheet hears only what is left to it.
    else if (event.key === 'Escape' && open) setOpen(false);
    else return;
    // Reached only by keys handled above; it also keeps the arrows from moving the text cursor.
    event.preventDefault();
  };

  // Counts on across the groups, so the indexes match the flat options array: after 2 artists the
  // first album has index 2. It restarts with each render.
  let position = 0;
  return (
    <div className="qn-focus-search">
      <TextField
        ref={field}
        icon="search"
        placeholder="Play only an artist or album"
        aria-label="Play only an artist or album"
        autoComplete="off"
        role="combobox"
        aria-autocomplete="list"
        aria-controls={`${id}-list`}
        aria-expanded={open && songs !== undefined}
        aria-activedescendant={open && active >= 0 ? optionId(active) : undefined}
        value={query}
        onChange={(text) => {
          // New text cancels an Enter that still waits for the old one.
          setEntered(false);
          setQuery(text);
          setChosen(0);
          setOpen(true);
        }}
        onFocus={() => setOpen(true)}
        onClick={() => setOpen(true)}
        onBlur={() => {
          // Leaving the field also drops a waiting Enter, so nothing is picked after the listener
          // has moved on.
          setEntered(false);
          setOpen(false);
        }}
        onKeyDown={onKeyDown}
      />
      <div
        id={`${id}-list`}
        className="qn-focus-search__list"
        role="listbox"
        // Browsers give the focus to what scrolls; the field it belongs to has the keys.
        tabIndex={-1}
        aria-label="Artists and albums on this station"
        hidden={!open}
      >
        {options.length === 0 && (
          <p className="qn-focus-search__note">{emptyText(songs, query.trim())}</p>
        )}
        {groups.map(({ label, options }) => (
          // biome-ignore lint/a11y/useSemanticElements: groups of a listbox are no fieldsets
          <div key={label} role="group" aria-labelledby={`${id}-${label}`}>
            <p className="qn-focus-search__group" id={`${id}-${label}`}>
              {label}
            </p>
            {options.map((option) => {
              const index = position++;
              return (
                <FocusOption
                  key={`${option.pick.name} ${option.sub}`}
                  option={option}
                  id={optionId(index)}
                  active={index === active}
                  onPick={() => pick(option)}
                />
              );
            })}
          </div>
        ))}
      </div>
    </div>
  );
}

/**
 * Undefined songs mean they are still loading, which is not the same as a station without matches.
 */
function emptyText(songs: readonly Track[] | undefined, query: string): string {
  if (!songs) return "Looking through this station's songs...";
  return query
    ? `Nothing on this station matches "${query}".`
    : 'Every artist and album here is picked.';
}

interface FocusOptionProps {
  option: PickResult;
  id: string;
  active: boolean;
  onPick(): void;
}

/**
 * Preventing the default on mouse down keeps the focus in the field. Without it the field would
 * blur, its handler would hide the list, and the click would miss the option.
 */
function FocusOption({ option, id, active, onPick }: FocusOptionProps) {
  const { pick, sub, artworkId, artUrl } = option;
  const isAlbum = pick.kind === 'album';
  const count = countNoun(option.count, 'song');
  // An album without a sub is called just "album", so the label never ends in an empty "by".
  const kind = !isAlbum ? 'artist' : sub ? `album by ${sub}` : 'album';
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: the field it belongs to has the keys
    <div
      id={id}
      className={classNames('qn-focus-option', active && 'qn-focus-option--active')}
      role="option"
      tabIndex={-1}
      aria-selected={active}
      aria-label={`${pick.name}, ${kind}, ${count}`}
      onMouseDown={(event) => event.preventDefault()}
      onClick={onPick}
    >
      <Artwork
        artworkId={artworkId ?? artUrl}
        size={36}
        radius={isAlbum ? undefined : 18}
        icon={isAlbum ? 'album' : 'user'}
      />
      <span className="qn-focus-option__text">
        <b>{pick.name}</b>
        <small>{isAlbum && sub ? `${sub} · ${count}` : count}</small>
      </span>
    </div>
  );
}
