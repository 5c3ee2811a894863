/*
 * Renders a controlled tab list: the parent holds the value, and clicks and arrow keys both report
 * through `onChange`. The index of the current value decides which tab is selected, which one the
 * Tab key reaches, and where an effect scrolls a row that is too long for its place. A second
 * effect turns a mouse wheel's vertical turn into sideways scrolling.
 */
import { type ComponentProps, type KeyboardEvent, useEffect, useRef } from 'react';
import { classNames } from './classNames';
import { Icon, type IconName } from './icon';
import './tabs.css';

export interface TabItem<T extends string = string> {
  value: T;
  label: string;
  icon?: IconName;
}

export interface TabsProps<T extends string>
  extends Omit<ComponentProps<'div'>, 'onChange' | 'children'> {
  items: readonly TabItem<T>[];
  value: T;
  onChange(value: T): void;
  variant?: 'pills' | 'segmented' | 'underline';
  /** The accessible name of the list. */
  label?: string;
}

const steps: Record<string, number> = { ArrowRight: 1, ArrowLeft: -1 };

export function Tabs<T extends string>({
  items,
  value,
  onChange,
  variant = 'pills',
  label,
  className,
  ...rest
}: TabsProps<T>) {
  // -1 when no item has the value; the centring effect then finds no tab and leaves the scroll
  // position alone.
  const current = items.findIndex((item) => item.value === value);
  const list = useRef<HTMLDivElement>(null);
  useEffect(() => {
    const tab = list.current?.querySelectorAll<HTMLElement>('[role="tab"]')[current];
    if (!list.current || !tab) return;
    const { clientWidth, scrollWidth } = list.current;
    // Centres the tab: at offset 400 and 80 wide in a row of 300, it scrolls to 400 - (300 - 80) /
    // 2 = 290.
    if (scrollWidth > clientWidth)
      list.current.scrollLeft = tab.offsetLeft - (clientWidth - tab.offsetWidth) / 2;
  }, [current]);
  useEffect(() => scrollByWheel(list.current), []);

  const move = (event: KeyboardEvent<HTMLDivElement>) => {
    const step = steps[event.key];
    // With a modifier the arrows are the browser's or the player's.
    if (!step || event.altKey || event.ctrlKey || event.metaKey || event.shiftKey) return;
    event.preventDefault();
    // Adding the length keeps a step left from the first tab from going negative: with 4 tabs, (0
    // - 1 + 4) % 4 = 3, the last one. An empty list gives NaN, and the check of `next` ends it
    // there.
    const index = (Math.max(0, current) + step + items.length) % items.length;
    const next = items[index];
    if (!next) return;
    onChange(next.value);
    event.currentTarget.querySelectorAll<HTMLElement>('[role="tab"]')[index]?.focus();
  };

  return (
    <div
      ref={list}
      className={classNames('qn-tabs', `qn-tabs--${variant}`, className)}
      role="tablist"
      aria-label={label}
      onKeyDown={move}
      {...rest}
    >
      {items.map((item, index) => (
        <button
          key={item.value}
          type="button"
          role="tab"
          className="qn-tabs__tab"
          aria-selected={index === current}
          // With nothing chosen, the first tab is the way in.
          tabIndex={index === Math.max(0, current) ? 0 : -1}
          onClick={() => onChange(item.value)}
        >
          {item.icon && <Icon name={item.icon} size={16} />}
          {item.label}
        </button>
      ))}
    </div>
  );
}

/** A row that is wider than its place: a mouse has only the one wheel. */
function scrollByWheel(list: HTMLElement | null): (() => void) | undefined {
  const move = (event: WheelEvent) => {
    // A sideways turn already scrolls the row by itself, and with Ctrl the wheel zooms the page.
    if (!list || list.scrollWidth <= list.clientWidth || event.deltaX || event.ctrlKey) return;
    event.preventDefault();
    list.scrollLeft += event.deltaY;
  };
  // `preventDefault` works only in a listener that is not passive, and React registers its own
  // `onWheel` as passive.
  list?.addEventListener('wheel', move, { passive: false });
  return () => list?.removeEventListener('wheel', move);
}
