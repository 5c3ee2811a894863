/*
 * Shows the user's stations as cards, marks the one that is tuned in, and leads to the editor for
 * a new one.
 */
import { Button, EmptyState, navigate, Page } from '@/components';
import { stationsStore, useTunedStationId } from '@/stores';
import { NewCard } from './newCard';
import { StationCard } from './stationCard';
import './cardGrid.css';

/**
 * Here 'new' stands where a station's id would be, and the editor takes it as a request for a new
 * station.
 */
const create = () => navigate('/stations/new');

export function Stations() {
  const stations = stationsStore((state) => state.stations);
  const ready = stationsStore((state) => state.ready);
  const tunedId = useTunedStationId();
  // The empty message waits for ready, so a list still loading is not taken for having no
  // stations; until then the grid stands without the card for a new one.
  return (
    <Page
      title="Stations"
      subtitle="Each station mixes your music with its own hosts and show."
      actions={
        <Button variant="primary" icon="plus" onClick={create}>
          New station
        </Button>
      }
    >
      {ready && stations.length === 0 ? (
        <EmptyState
          icon="stations"
          title="No stations yet"
          description="Create a station to pick its music and hosts."
        />
      ) : (
        <div className="qn-card-grid">
          {stations.map((station) => (
            <StationCard key={station.id} station={station} tunedIn={station.id === tunedId} />
          ))}
          {ready && (
            <NewCard
              title="New station"
              description="Pick music, hosts and a vibe"
              onClick={create}
            />
          )}
        </div>
      )}
    </Page>
  );
}
