import type { ReactNode } from 'react';
import { type ActionMenuItem, MenuButton } from '../library/actionMenu/actionMenu';

interface MoreButtonProps {
  items: readonly ActionMenuItem[];
  header?: ReactNode;
  label?: string;
}

export const MoreButton = ({ items, header, label = 'More' }: MoreButtonProps) => (
  <MenuButton size="sm" label={label} menuLabel={label} items={() => items} header={() => header} />
);
