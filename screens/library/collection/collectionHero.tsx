import { type CSSProperties, type ReactNode, useMemo } from 'react';
import { Button, classNames, goBack, Icon, IconButton, runAction } from '@/components';
import type { Track } from '@/core/db';
import { player } from '@/core/player';
import { useArtColor } from '@/screens/listening/player/artColor';
import { playerStore, playTracks, sameTracks } from '@/stores';
import './collectionHero.css';

export interface CollectionHeroProps {
  /** What it is: "Album". */
  kind: string;
  title: string;
  description?: string;
  meta?: ReactNode;
  cover: ReactNode;
  /** The artwork whose colour tints the header. */
  colorFrom?: string;
  /** A circular cover. */
  round?: boolean;
  /** What Play and Shuffle play. */
  tracks: readonly Track[];
  actions?: ReactNode;
  /** Where Back leads when the page was opened directly. */
  backTo: string;
}

/** Characters; a longer one is set smaller, so that the songs stay in sight. */
const longTitle = 40;

/** The head of an album, artist or playlist: what it is, and the buttons that play it. */
export function CollectionHero({
  kind,
  title,
  description,
  meta,
  cover,
  colorFrom,
  round,
  tracks,
  actions,
  backTo,
}: CollectionHeroProps) {
  const color = useArtColor(colorFrom, 'var(--bg-press)');
  const queue = playerStore((state) => state.queue);
  const plays = playerStore((state) => state.status === 'playing');
  const isQueue = useMemo(() => sameTracks(tracks, queue), [tracks, queue]);
  const start = (shuffle: boolean) =>
    playTracks(tracks, 0, { shuffle, from: `${kind} · ${title}`, to: location.hash.slice(1) });

  return (
    <header className="qn-collection">
      <span className="qn-collection__wash" style={{ '--tint': color } as CSSProperties} />
      <IconButton
        className="qn-collection__back"
        icon="chevron-left"
        label="Back"
        variant="solid"
        onClick={() => goBack(backTo)}
      />
      <div className={classNames('qn-collection__cover', round && 'qn-collection__cover--round')}>
        {cover}
      </div>
      <div className="qn-collection__text">
        <p className="qn-collection__kind">{kind}</p>
        <h1
          className={classNames(
            'qn-collection__title',
            title.length > longTitle && 'qn-collection__title--long',
          )}
        >
          {title}
        </h1>
        {description && <p className="qn-collection__description">{description}</p>}
        {meta && <p className="qn-collection__meta">{meta}</p>}
      </div>
      <div className="qn-collection__actions">
        <Button
          variant="primary"
          size="lg"
          disabled={!tracks.length}
          onClick={() => void (isQueue ? runAction(() => player.toggle()) : start(false))}
        >
          <Icon name={isQueue && plays ? 'pause' : 'play'} size={18} filled />
          {isQueue && plays ? 'Pause' : 'Play'}
        </Button>
        <Button
          size="lg"
          icon="shuffle"
          disabled={tracks.length < 2}
          onClick={() => void start(true)}
        >
          Shuffle
        </Button>
        {actions && <div className="qn-collection__more">{actions}</div>}
      </div>
    </header>
  );
}
