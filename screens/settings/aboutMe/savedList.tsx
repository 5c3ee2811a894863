import { IconButton, type IconName, List, Row } from '@/components';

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
export const SavedList = <Item extends { id: string }>({
  items,
  icon,
  title,
  subtitle,
  removeLabel,
  onRemove,
}: SavedListProps<Item>) =>
  items.length > 0 && (
    <List>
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
