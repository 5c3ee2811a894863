/*
 * Draws the saved items of a card as rows with a button to remove each one. The card supplies the
 * texts as functions of an item and does the removing itself; a row disappears when the card
 * passes items without it.
 */
import { useRef } from 'react';
import { IconButton, type IconName, List, Row, useKeptFocus } from '@/components';

interface SavedListProps<Item> {
  items: readonly Item[];
  icon: IconName;
  title(item: Item): string;
  subtitle(item: Item): string;
  /** What the button that removes one is called. */
  removeLabel(item: Item): string;
  onRemove(item: Item): void;
}

/** What a card of the page holds so far. */
export function SavedList<Item extends { id: string }>({
  items,
  icon,
  title,
  subtitle,
  removeLabel,
  onRemove,
}: SavedListProps<Item>) {
  const list = useRef<HTMLDivElement>(null);
  useKeptFocus(list, '.qn-row');
  // Has to stay below the hooks: React needs the same hooks on every render, also on the one after
  // the last item is gone.
  if (items.length === 0) return null;
  return (
    <List ref={list}>
      {items.map((item) => (
        <Row
          key={item.id}
          leading={icon}
          title={title(item)}
          subtitle={subtitle(item)}
          trailing={
            <IconButton
              icon="trash"
              label={removeLabel(item)}
              size="sm"
              onClick={() => onRemove(item)}
            />
          }
        />
      ))}
    </List>
  );
}
