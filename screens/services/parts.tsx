/*
 * Holds the building blocks that the service screens share: tiles, rows, lists, placeholders,
 * empty states and a button with a busy state. Every list, whether given as children or as items,
 * ends up in ServiceRows, which makes only as many rows as have been asked for so far. Rows pick
 * their own picture and keep their actions beside the main button.
 */
import { Children, type ReactNode, useEffect, useState } from 'react';
import {
  Artwork,
  Button,
  type ButtonProps,
  classNames,
  EmptyState,
  Icon,
  type IconName,
  rescueFocus,
  runAction,
  Skeleton,
  useGrowing,
} from '@/components';
import { type ServiceKind, serviceKinds } from './kinds';
import { ServiceArt, type ServiceArtProps } from './serviceArt';
import './parts.css';

/**
 * The icon takes half the tile, so the default 44 gives 22. It is hidden from screen readers, so
 * the name has to stand beside it as text.
 */
export function ServiceTile({ kind, size = 44 }: { kind: ServiceKind; size?: number }) {
  const { icon, tone } = serviceKinds[kind];
  return (
    <span
      className={`qn-service-tile qn-service-tile--${tone}`}
      style={{ width: size, height: size }}
      aria-hidden="true"
    >
      <Icon name={icon} size={size / 2} />
    </span>
  );
}

interface ServiceRowProps extends Omit<ServiceArtProps, 'size'> {
  title: string;
  subtitle?: string;
  artworkId?: string;
  leading?: ReactNode;
  onOpen?(): void;
  actions?: ReactNode;
  current?: boolean;
  dim?: boolean;
}

export function ServiceRow({
  title,
  subtitle,
  artworkId,
  leading,
  onOpen,
  actions,
  current,
  dim,
  ...art
}: ServiceRowProps) {
  // The first of these wins: `leading`, then stored artwork, then a picture by its address. The
  // rest props in `art` carry no size, so ServiceArt falls back to 48, the same as Artwork, whose
  // radius of 24 makes a circle.
  const content = (
    <>
      {leading ??
        (artworkId ? (
          <Artwork artworkId={artworkId} size={48} radius={art.round ? 24 : 10} />
        ) : (
          <ServiceArt {...art} />
        ))}
      <span className="qn-service-row__text">
        <b>{title}</b>
        {subtitle && <small>{subtitle}</small>}
      </span>
    </>
  );
  // The actions stand next to the main button and not inside it, since HTML allows no button
  // within a button. Without `onOpen` the main part is a plain span and takes no focus.
  return (
    <li
      className={classNames(
        'qn-service-row',
        current && 'qn-service-row--current',
        dim && 'qn-service-row--dim',
      )}
    >
      {onOpen ? (
        <button
          type="button"
          className="qn-service-row__main"
          aria-current={current || undefined}
          onClick={onOpen}
        >
          {content}
        </button>
      ) : (
        <span className="qn-service-row__main">{content}</span>
      )}
      {actions && <span className="qn-service-row__actions">{actions}</span>}
    </li>
  );
}

interface ServiceListProps {
  label: string;
  busy?: boolean;
  children?: ReactNode;
}

export function ServiceList({ children, ...list }: ServiceListProps) {
  // toArray flattens nested arrays, drops null and false, and gives each child a key. A single row
  // followed by a mapped array therefore counts as one flat list.
  const rows = Children.toArray(children);
  return <ServiceRows items={rows} row={(row) => row} {...list} />;
}

/**
 * `row` has to put a key on what it returns, because its results go straight into the list.
 */
interface ServiceRowsProps<Item> extends Omit<ServiceListProps, 'children'> {
  items: readonly Item[];
  row(item: Item, at: number): ReactNode;
}

/** A playlist may hold thousands of songs: the first ones stand at once, and only those are made. */
export function ServiceRows<Item>({ label, busy, items, row }: ServiceRowsProps<Item>) {
  // Only the first `drawn` items reach `row`. The empty last item carries the `end` ref and is
  // there only while the hook hands one out.
  const { drawn, end } = useGrowing<HTMLLIElement>(items.length);
  return (
    <ul className="qn-service-list" aria-label={label} aria-busy={busy || undefined}>
      {items.slice(0, drawn).map(row)}
      {end && <li ref={end} aria-hidden="true" />}
    </ul>
  );
}

/**
 * The remainders vary the bar widths without chance, so a redraw never shifts them: the upper bars
 * begin at 50%, 67%, 84%, then 66%, as 51 % 35 is 16.
 */
export const ServiceListSkeleton = ({ count = 6 }: { count?: number }) => (
  <ServiceList label="Loading" busy>
    {Array.from({ length: count }, (_, i) => (
      // biome-ignore lint/suspicious/noArrayIndexKey: placeholders have no other name
      <li key={i} className="qn-service-row">
        <span className="qn-service-row__main">
          <Skeleton width={48} height={48} radius={10} />
          <span className="qn-service-row__text">
            <Skeleton width={`${50 + ((i * 17) % 35)}%`} height={14} />
            <Skeleton width={`${30 + ((i * 11) % 25)}%`} height={12} />
          </span>
        </span>
      </li>
    ))}
  </ServiceList>
);

interface ServiceEmptyProps {
  icon: IconName;
  title: string;
  description?: ReactNode;
  action?: ReactNode;
}

/**
 * The effect does nothing on mount and returns only a cleanup. On unmount it waits one frame, so
 * that focus is looked after when the replacement is already in the page.
 */
export function ServiceEmpty({ action, ...texts }: ServiceEmptyProps) {
  // "Try again" goes with what it stands in.
  useEffect(() => () => void requestAnimationFrame(rescueFocus), []);
  return <EmptyState card size="compact" actions={action} {...texts} />;
}

/**
 * Callers can't pass `onClick` or `loading`, as both belong to the run below.
 */
interface ActionButtonProps extends Omit<ButtonProps, 'onClick' | 'loading'> {
  onRun(): Promise<unknown>;
  success?: string;
}

/** Busy while its action runs, which reports how it went. */
export function ActionButton({ onRun, success, ...button }: ActionButtonProps) {
  const [busy, setBusy] = useState(false);
  const run = async () => {
    setBusy(true);
    // The busy state spans the whole action, and `success` is handed on to runAction together with
    // it.
    await runAction(onRun, { success });
    setBusy(false);
  };
  return <Button {...button} loading={busy} onClick={run} />;
}

/** The value once it has rested. */
export function useDebouncedValue<T>(value: T, delayMs = 350): T {
  // The first value counts as rested at once, so nothing waits on mount. T should not be a
  // function, because React would call it instead of storing it.
  const [rested, setRested] = useState(value);
  useEffect(() => {
    const timer = setTimeout(setRested, delayMs, value);
    // Each change cancels the timer before it. Letters typed 100 ms apart give one update, 350 ms
    // after the last one.
    return () => clearTimeout(timer);
  }, [value, delayMs]);
  return rested;
}
