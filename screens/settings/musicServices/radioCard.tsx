/*
 * Draws the internet radio card, which needs no sign-in and therefore has a fixed status; the only
 * thing it loads is the list of saved stations, for its status line.
 */
import { AccountActions, Button, navigate, useAsync } from '@/components';
import { radioDirectory, savedRadioStations } from '@/core/services';
import { countNoun } from '@/core/text';
import { ServiceCaps, ServiceCard, ServiceDesc } from './serviceCard';

export function RadioCard() {
  // Undefined while loading and 0 for an empty list are both falsy, so either way the line reads
  // "Free, no account needed" and never "0 stations saved".
  const saved = useAsync(savedRadioStations, []).data?.length;
  return (
    <ServiceCard
      kind="radio"
      title="Internet radio"
      status="available"
      statusLine={saved ? `${countNoun(saved, 'station')} saved` : 'Free, no account needed'}
    >
      <ServiceDesc>
        Tens of thousands of live stations from {radioDirectory.siteName}, a free community
        directory. Search by name, genre or country, save the ones you like, or turn one into a
        Tembrel station with your hosts.
      </ServiceDesc>
      <ServiceCaps
        items={[['Plays inside Tembrel'], ['Search by name, genre, country'], ['Make a station']]}
      />
      <AccountActions>
        <Button variant="primary" icon="compass" onClick={() => navigate('/services/radio')}>
          Browse stations
        </Button>
      </AccountActions>
    </ServiceCard>
  );
}
