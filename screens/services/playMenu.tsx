import { runAction } from '@/components';
import type { Track } from '@/core/db';
import { MoreButton } from './moreButton';
import { playList } from './play';

interface PlayMenuProps {
  title: string;
  /** Brings it into the library. */
  load(): Promise<readonly Track[]>;
  /** What the listener reads once it is there; nothing where `load` says so itself. */
  added?: string;
  makeStation?(): Promise<unknown>;
}

/** What can be done with a song or a collection of a service. */
export const PlayMenu = ({ title, load, added, makeStation }: PlayMenuProps) => (
  <MoreButton
    label={`More for ${title}`}
    items={[
      { icon: 'play', label: 'Play', onSelect: () => runAction(() => playList(load)) },
      {
        icon: 'plus',
        label: 'Add to library',
        onSelect: () => runAction(load, { success: added }),
      },
      {
        icon: 'stations',
        label: 'Make a station',
        hidden: !makeStation,
        onSelect: () => makeStation && runAction(makeStation),
      },
    ]}
  />
);
