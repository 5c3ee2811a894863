/*
 * Lets the listener set a place by searching for a city or asking for the current position, and
 * choose the units. Either way ends in save, which writes a part of the profile through update.
 * The results of a search live in this card until one is chosen. With a place set, WeatherLine
 * asks for its weather and shows it under the name, and a new place or other units make it ask
 * again.
 */
import { useState } from 'react';
import {
  Button,
  errorText,
  FormSection,
  IconButton,
  List,
  Row,
  runAction,
  Tabs,
  TextField,
  toast,
  useAsync,
} from '@/components';
import { currentWeather, locateMe, searchPlaces } from '@/core/headsup';
import { weatherSentence } from '@/core/text';
import type { ProfileCardProps } from './profileField';

/**
 * Taken from what searchPlaces resolves to, so the rows and choose follow a change there.
 */
type FoundPlaces = Awaited<ReturnType<typeof searchPlaces>>;

/**
 * Counted without the spaces around it: "a " has length 1 and leaves the button disabled.
 */
const shortestName = 2;

export function PlaceCard({ profile, update }: ProfileCardProps) {
  const { location, units } = profile;
  const [city, setCity] = useState('');
  const [found, setFound] = useState<FoundPlaces>([]);
  const [searching, setSearching] = useState(false);
  const [locating, setLocating] = useState(false);
  const save = (change: Partial<typeof profile>) => runAction(() => update(() => change));

  const search = async () => {
    setSearching(true);
    try {
      const places = await searchPlaces(city);
      // Reached when the search succeeds, so after a failure the former results stay. An empty
      // answer hides the list, and the toast says why.
      setFound(places);
      if (!places.length)
        toast({ title: 'No places found', description: 'Try the city name only.' });
    } catch (error) {
      toast.error('Search failed', errorText(error));
    } finally {
      setSearching(false);
    }
  };
  const locate = async () => {
    setLocating(true);
    try {
      const place = await locateMe();
      // The name has to come after the spread to win over the one in place; an empty name becomes
      // "Your area".
      await save({ location: { ...place, name: place.name || 'Your area' } });
    } catch (error) {
      toast.error('Could not find you', errorText(error));
    } finally {
      setLocating(false);
    }
  };
  // Copies three fields by hand, so that the detail shown in the row isn't stored with the
  // location. The list and the field are cleared at once, without waiting for the save.
  const choose = ({ name, lat, lon }: FoundPlaces[number]) => {
    void save({ location: { name, lat, lon } });
    setFound([]);
    setCity('');
  };

  return (
    <FormSection
      title="Where you are"
      description="For the weather and the right time of day. Only the city is used."
    >
      {location && (
        <Row
          leading="map-pin"
          title={location.name}
          subtitle={
            <WeatherLine key={`${location.lat} ${location.lon} ${units}`} profile={profile} />
          }
          trailing={
            <IconButton
              icon="trash"
              label="Remove location"
              size="sm"
              onClick={() => void save({ location: undefined })}
            />
          }
        />
      )}
      <form
        className="qn-about-me__search"
        onSubmit={(event) => {
          // Otherwise the browser would submit the form itself and load the page again.
          event.preventDefault();
          // Enter can arrive while a search is running or the field is blank, whatever state the
          // button is in.
          if (city.trim() && !searching) void search();
        }}
      >
        <TextField
          label={location ? 'Change city' : 'Your city'}
          icon="search"
          placeholder="Lisbon"
          enterKeyHint="search"
          value={city}
          onChange={setCity}
        />
        <Button loading={searching} disabled={city.trim().length < shortestName} onClick={search}>
          Search
        </Button>
        <IconButton
          icon="crosshair"
          label="Use my location"
          variant="solid"
          disabled={locating}
          onClick={locate}
        />
      </form>
      {found.length > 0 && (
        <List aria-label="Places found">
          {found.map((place) => (
            <Row
              key={`${place.lat} ${place.lon}`}
              title={place.name}
              subtitle={place.detail}
              onClick={() => choose(place)}
            />
          ))}
        </List>
      )}
      <Tabs
        variant="segmented"
        label="Units"
        items={[
          { value: 'metric', label: '°C, km' },
          { value: 'imperial', label: '°F, miles' },
        ]}
        value={units}
        onChange={(units) => void save({ units })}
      />
    </FormSection>
  );
}

/** Drawn anew for another place, so that an answer for the former one is nobody's. */
function WeatherLine({ profile: { location, units } }: Pick<ProfileCardProps, 'profile'>) {
  // Depends on the coordinates and not on the location object, which may be a new one for the same
  // place.
  const weather = useAsync(
    async () => location && (await currentWeather(location, units)),
    [location?.lat, location?.lon, units],
  );
  if (weather.loading) return 'Checking the weather...';
  // Takes off a full stop at the end before adding one: "Sunny." becomes "Right now: Sunny." and
  // doesn't end in two.
  return weather.data
    ? `Right now: ${weatherSentence(weather.data).replace(/\.$/, '')}.`
    : 'Weather is not reachable right now.';
}
