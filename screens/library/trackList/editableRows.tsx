/*
 * Draws the rows of a list that is being edited: a grip to drag by, the song without its play
 * action, and a button that removes it. One drag state serves all the rows. Every row goes by its
 * place in the whole list, `first + i`, which the drag handle, the row's style, the ARIA position
 * and the removal share.
 */
import { classNames, focusNeighbour, Icon, IconButton } from '@/components';
import type { Track } from '@/core/db';
import { reorderRow, useDragReorder } from './dragReorder';
import type { TrackListEditing } from './trackList';
import { TrackMain, TrackTime } from './trackRow';

interface EditableRowsProps extends TrackListEditing {
  /** The drawn part of the list, which has `count` rows. */
  tracks: readonly Track[];
  keys: readonly string[];
  /**
   * Place of `tracks[0]` in the whole list. The rows drawn must follow one another without a gap,
   * as the others are counted from it: with 40 here, the third is row 42.
   */
  first: number;
  count: number;
  numbered?: boolean;
  alsoOn?: ReadonlyMap<string, readonly string[]>;
}

export function EditableRows({
  tracks,
  keys,
  first,
  count,
  numbered,
  alsoOn,
  onMove,
  onRemove,
}: EditableRowsProps) {
  const { draggingIndex, handleProps, rowStyle } = useDragReorder(count, onMove);
  return tracks.map((track, i) => {
    const index = first + i;
    return (
      // biome-ignore lint/a11y/useSemanticElements: see the list
      <div
        key={keys[i]}
        className={classNames(
          'qn-track qn-track--editing',
          draggingIndex === index && 'qn-track--dragged',
        )}
        role="listitem"
        aria-posinset={index + 1}
        aria-setsize={count}
        style={rowStyle(index)}
        {...reorderRow}
      >
        <button type="button" className="qn-track__grip" {...handleProps(index)}>
          <Icon name="grip" size={18} />
        </button>
        <TrackMain track={track} index={index} numbered={numbered} alsoOn={alsoOn?.get(track.id)} />
        <span className="qn-track__end">
          <TrackTime track={track} />
          <IconButton
            icon="close"
            label={`Remove ${track.title}`}
            size="sm"
            onClick={({ currentTarget }) => {
              // Comes before the removal, while the pressed button still stands among its
              // neighbours; its row, and the focus in it, may go with the next line.
              focusNeighbour(currentTarget);
              onRemove(index);
            }}
          />
        </span>
      </div>
    );
  });
}
