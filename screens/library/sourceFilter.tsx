import { Chip } from '@/components';
import type { Track, TrackSource } from '@/core/db';
import { oncePer } from '@/core/music';
import './sourceFilter.css';

const names: Record<TrackSource, string> = {
  local: 'This device',
  server: 'Server',
  spotify: 'Spotify',
  youtube: 'YouTube',
  stream: 'Radio',
  subsonic: 'Subsonic',
  device: 'Device music',
  remote: 'Your devices',
};

/** Where a list's songs come from, in the order they first do. */
export const sourcesOf = oncePer((tracks: readonly Track[]): readonly TrackSource[] => [
  ...new Set(tracks.map(({ source }) => source)),
]);

interface SourceFilterProps {
  sources: readonly TrackSource[];
  /** None for all of them. */
  chosen?: TrackSource;
  onChoose(source?: TrackSource): void;
}

export const SourceFilter = ({ sources, chosen, onChoose }: SourceFilterProps) => (
  // biome-ignore lint/a11y/useSemanticElements: a fieldset can't be laid out in a row
  <div className="qn-source-filter" role="group" aria-label="Show songs from">
    <Chip size="sm" selected={!chosen} onClick={() => onChoose()}>
      All
    </Chip>
    {sources.map((source) => (
      <Chip key={source} size="sm" selected={source === chosen} onClick={() => onChoose(source)}>
        {names[source]}
      </Chip>
    ))}
  </div>
);
