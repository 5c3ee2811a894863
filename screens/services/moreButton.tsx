/*
 * Gives a row's small menu button one text for both the button and its menu.
 */
import { type ActionMenuItem, MenuButton } from '../library/actionMenu/actionMenu';

interface MoreButtonProps {
  items: readonly ActionMenuItem[];
  label: string;
}

export const MoreButton = ({ items, label }: MoreButtonProps) => (
  <MenuButton size="sm" label={label} menuLabel={label} items={() => items} />
);
