/*
 * Draws the cards of a tile grid in two forms. Tile links to a route and can carry a play button,
 * while NewTile is a single button that runs an action; both share the same classes for cover,
 * title and meta.
 */
import type { ReactNode } from 'react';
import { classNames, Icon, IconButton, type IconName, Link } from '@/components';
import './tile.css';

interface TileProps {
  /** The route of what it shows. */
  to: string;
  cover: ReactNode;
  title: string;
  meta?: string;
  /** A circular cover. */
  round?: boolean;
  /**
   * Without it the tile has no play button, which is how callers mark that there is nothing to
   * play.
   */
  onPlay?(): void;
  /** The link's accessible name. */
  label?: string;
}

/**
 * The play button sits beside the link and not within it, so pressing it plays without opening the
 * route.
 */
export const Tile = ({ to, cover, title, meta, round, onPlay, label }: TileProps) => (
  <div className={classNames('qn-tile', round && 'qn-tile--round')}>
    <span className="qn-tile__cover">
      {cover}
      {onPlay && (
        <IconButton
          className="qn-tile__play"
          icon="play"
          iconProps={{ filled: true }}
          label={`Play ${title}`}
          variant="primary"
          onClick={onPlay}
        />
      )}
    </span>
    <Link className="qn-tile__title" to={to} aria-label={label} title={title}>
      {title}
    </Link>
    {meta && <span className="qn-tile__meta">{meta}</span>}
  </div>
);

/**
 * There is no route here: the whole tile is the button, and its visible texts name it.
 */
interface NewTileProps {
  icon: IconName;
  title: string;
  desc: string;
  onClick(): void;
}

/** Starts something in place of opening it. */
export const NewTile = ({ icon, title, desc, onClick }: NewTileProps) => (
  <button type="button" className="qn-tile qn-tile--new" onClick={onClick}>
    <span className="qn-tile__cover">
      <Icon name={icon} size={32} />
    </span>
    <span className="qn-tile__title">{title}</span>
    <span className="qn-tile__meta">{desc}</span>
  </button>
);
