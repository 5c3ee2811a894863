import { type ReactNode, type RefObject, useRef, useState } from 'react';
import {
  classNames,
  Icon,
  IconButton,
  type IconButtonProps,
  type IconName,
  Sheet,
  useDesktopLayout,
} from '@/components';
import { PopoverMenu } from './popoverMenu';
import './actionMenu.css';

export interface ActionMenuItem {
  icon: IconName;
  /** Unique within its menu. */
  label: string;
  onSelect(): unknown;
  hidden?: boolean;
  danger?: boolean;
}

export interface ActionMenuProps {
  open: boolean;
  onClose(): void;
  /** The element the menu belongs to, usually the button that opened it. */
  anchor: RefObject<HTMLElement | null>;
  items: readonly ActionMenuItem[];
  /** Stands above the items where the menu is a sheet. */
  header?: ReactNode;
  label?: string;
}

/** Actions for one thing: a sheet on the phone, a popover at its button on wide screens. */
export function ActionMenu({
  open,
  onClose,
  anchor,
  items,
  header,
  label = 'Actions',
}: ActionMenuProps) {
  const wide = useDesktopLayout();
  const pick = (item: ActionMenuItem) => {
    // What the item opens gives the focus back to where it is now.
    anchor.current?.focus({ preventScroll: true });
    onClose();
    setTimeout(item.onSelect);
  };
  const list = (
    <div className="qn-menu__items" role="menu" aria-label={label}>
      {items
        .filter(({ hidden }) => !hidden)
        .map((item) => (
          <button
            key={item.label}
            type="button"
            role="menuitem"
            className={classNames('qn-menu__item', item.danger && 'qn-menu__item--danger')}
            onClick={() => pick(item)}
          >
            <Icon name={item.icon} size={18} />
            {item.label}
          </button>
        ))}
    </div>
  );
  if (wide) {
    return (
      open && (
        <PopoverMenu anchor={anchor} onClose={onClose}>
          {list}
        </PopoverMenu>
      )
    );
  }
  return (
    <Sheet open={open} onClose={onClose} size="sm" bare label={label} className="qn-menu-sheet">
      {header}
      {list}
    </Sheet>
  );
}

export interface MenuButtonProps extends Omit<IconButtonProps, 'icon' | 'onClick'> {
  icon?: IconName;
  /** Asked for once the menu has been opened: most of the buttons in a list never are. */
  items(): readonly ActionMenuItem[];
  menuLabel?: string;
  header?: () => ReactNode;
}

/** A "More" button with its menu. */
export function MenuButton({ icon = 'more', items, menuLabel, header, ...rest }: MenuButtonProps) {
  const [open, setOpen] = useState(false);
  const [used, setUsed] = useState(false);
  const button = useRef<HTMLButtonElement>(null);
  return (
    <>
      <IconButton
        ref={button}
        icon={icon}
        aria-haspopup="menu"
        aria-expanded={open}
        {...rest}
        onClick={(event) => {
          // The button may stand in a row that can be pressed itself.
          event.stopPropagation();
          setUsed(true);
          setOpen(!open);
        }}
      />
      {used && (
        <ActionMenu
          open={open}
          onClose={() => setOpen(false)}
          anchor={button}
          items={items()}
          header={header?.()}
          label={menuLabel}
        />
      )}
    </>
  );
}
