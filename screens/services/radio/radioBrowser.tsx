/*
 * Shows the radio directory with a name search, a country choice and genre chips. With no filter
 * set it lists popular stations below the saved ones; any filter turns the same list into search
 * results. Rows report a change of the saved stations back here, which reloads the saved entries
 * and, through them, the saved list and the hearts.
 */
import { useState } from 'react';
import { Button, Chip, Hint, Select, TextField, useAsync } from '@/components';
import {
  loadSavedStations,
  type RadioStation,
  radioDirectory,
  radioGenres,
  regionName,
  savedRadioStations,
} from '@/core/services';
import { countNoun } from '@/core/text';
import { ServiceEmpty, ServiceList, ServiceListSkeleton, useDebouncedValue } from '../parts';
import { RadioStationRow } from './radioStationRow';

/**
 * Upper limits for each request, and for the country menu.
 */
const listLength = { search: 60, popular: 40, countries: 150 };

/** The public directory of internet radio: to play, to save, and to make a station with hosts of. */
export function RadioBrowser() {
  const [text, setText] = useState('');
  // An empty genre means all of them. Pressing the chosen chip again sets it back to that.
  const [genre, setGenre] = useState('');
  const [country, setCountry] = useState('');
  // Only the typed name waits for a rest; genre and country act at once. Trimming comes last, so a
  // text of nothing but spaces starts no search.
  const name = useDebouncedValue(text).trim();
  const searching = Boolean(name || genre || country);

  const savedIds = useAsync(savedRadioStations, []);
  // Runs again when the saved entries change. A row therefore has to reload only `savedIds`, and
  // this list follows.
  const saved = useAsync(loadSavedStations, [savedIds.data]);
  const countries = useAsync(() => radioDirectory.countries(), []);
  // `searching` is missing from the dependencies because it follows from the three that are there.
  // Filters not in use are sent as empty strings.
  const list = useAsync(
    () =>
      searching
        ? radioDirectory.search({
            name,
            tag: genre,
            countryCode: country,
            limit: listLength.search,
          })
        : radioDirectory.popular(listLength.popular),
    [name, genre, country],
  );
  // Until the saved entries have arrived, each station counts as not saved.
  const isSaved = ({ uuid }: RadioStation) =>
    savedIds.data?.some((entry) => entry.uuid === uuid) ?? false;
  // The second argument is for the saved list, which passes true and needs no lookup. Elsewhere it
  // must be left out, so that the default looks the station up.
  const row = (station: RadioStation, kept = isSaved(station)) => (
    <RadioStationRow key={station.uuid} st={station} saved={kept} onSavedChange={savedIds.reload} />
  );
  // The cut comes before the sort: the first 150 countries in the directory's order are kept, and
  // only those are then put in order by label. Sorting first would keep the start of the alphabet
  // instead.
  const countryOptions = (countries.data ?? [])
    .slice(0, listLength.countries)
    .map(({ code, name, stations }) => ({
      value: code,
      label: `${regionName(code, name)} (${stations.toLocaleString('en-US')})`,
    }))
    .sort((a, b) => a.label.localeCompare(b.label));

  return (
    <>
      <div className="qn-service-tools">
        <TextField
          type="search"
          icon="search"
          placeholder="Search stations"
          aria-label="Search stations"
          value={text}
          onChange={setText}
        />
        <Select
          aria-label="Country"
          value={country}
          options={[{ value: '', label: 'All countries' }, ...countryOptions]}
          onChange={setCountry}
        />
      </div>
      {/* biome-ignore lint/a11y/useSemanticElements: chips are no form */}
      <div className="qn-service-genres" role="group" aria-label="Genres">
        <Chip size="sm" selected={!genre} onClick={() => setGenre('')}>
          All
        </Chip>
        {radioGenres.map((tag) => (
          <Chip
            key={tag}
            size="sm"
            selected={genre === tag}
            onClick={() => setGenre(genre === tag ? '' : tag)}
          >
            {tag}
          </Chip>
        ))}
      </div>
      {!searching && saved.data !== undefined && saved.data.length > 0 && (
        <section className="qn-service-section">
          <h2>Saved</h2>
          <ServiceList label="Saved stations">
            {saved.data.map((station) => row(station, true))}
          </ServiceList>
        </section>
      )}
      <section
        className="qn-service-section"
        aria-label={searching ? 'Results' : 'Popular stations'}
      >
        <header>
          <h2>{searching ? 'Stations' : 'Popular right now'}</h2>
          {list.data && (
            <small className="qn-service-count">{countNoun(list.data.length, 'station')}</small>
          )}
        </header>
        <Results list={list} row={row} />
      </section>
      <Hint>Station list by {radioDirectory.siteName}, a free community directory.</Hint>
    </>
  );
}

/**
 * Just the parts of the async result that are used below, with a `row` that takes the station
 * alone.
 */
interface ResultsProps {
  list: { data?: RadioStation[]; error?: unknown; loading: boolean; reload(): void };
  row(station: RadioStation): React.ReactNode;
}

/**
 * The order of the cases matters: an error is shown even if older data is at hand, missing data
 * means still loading, and only an empty array means that nothing was found.
 */
function Results({ list: { data, error, loading, reload }, row }: ResultsProps) {
  if (error !== undefined) {
    return (
      <ServiceEmpty
        icon="wifi-off"
        title="Can't reach the radio directory"
        description={
          navigator.onLine
            ? `${radioDirectory.siteName} is not answering right now. Try again in a moment.`
            : 'You are offline. Saved stations still show here; they play once you are back online.'
        }
        action={
          <Button icon="refresh" onClick={reload}>
            Try again
          </Button>
        }
      />
    );
  }
  if (!data) return <ServiceListSkeleton />;
  if (!data.length) {
    return (
      <ServiceEmpty
        icon="radio"
        title="No stations found"
        description="Try another name, genre or country."
      />
    );
  }
  // `row` is wrapped and not handed to map directly, because map would pass the index as its
  // second argument, and that one says whether the station is saved. Data that is there while
  // loading stays on view, marked busy.
  return (
    <ServiceList label="Stations" busy={loading}>
      {data.map((station) => row(station))}
    </ServiceList>
  );
}
