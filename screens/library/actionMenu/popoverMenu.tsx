import {
  type ReactNode,
  type RefObject,
  useEffect,
  useEffectEvent,
  useLayoutEffect,
  useRef,
} from 'react';
import { createPortal } from 'react-dom';
import { openLayer } from '@/components';

/** Pixels between the menu and its button, and between the menu and the window's edges. */
const gap = 6;
const margin = 8;

interface PopoverMenuProps {
  anchor: RefObject<HTMLElement | null>;
  onClose(): void;
  /** Holds the menu items. */
  children: ReactNode;
}

export function PopoverMenu({ anchor, onClose, children }: PopoverMenuProps) {
  const panel = useRef<HTMLDivElement>(null);
  const close = useEffectEvent(onClose);

  useLayoutEffect(() => {
    if (panel.current && anchor.current) place(panel.current, anchor.current);
  }, [anchor]);

  // No layout effect: React undoes a change of focus that happens while it commits.
  useEffect(() => {
    const items = () => [
      ...(panel.current?.querySelectorAll<HTMLElement>('[role=menuitem]') ?? []),
    ];
    // To bring the item into view the browser would scroll, and that closes the menu.
    items()[0]?.focus({ preventScroll: true });

    const layer = openLayer({
      kind: 'menu',
      onKeyDown(event) {
        if (event.key === 'Tab') {
          // The next stop is the one after the button.
          anchor.current?.focus({ preventScroll: true });
          close();
          return;
        }
        const step = { ArrowDown: 1, ArrowUp: -1 }[event.key];
        if (!step && event.key !== 'Escape') return;
        event.preventDefault();
        event.stopPropagation();
        if (step) {
          const all = items();
          const at = all.indexOf(document.activeElement as HTMLElement);
          all.at((at + step) % all.length)?.focus();
        } else {
          anchor.current?.focus({ preventScroll: true });
          close();
        }
      },
    });
    const closeOutside = ({ target }: Event) => {
      const inside = (element: HTMLElement | null) => element?.contains(target as Node);
      if (!inside(panel.current) && !inside(anchor.current)) close();
    };
    const closeOnScroll = ({ target }: Event) => {
      if (!panel.current?.contains(target as Node)) close();
    };
    const closeOnResize = () => close();
    window.addEventListener('pointerdown', closeOutside, true);
    window.addEventListener('scroll', closeOnScroll, true);
    window.addEventListener('resize', closeOnResize);
    return () => {
      layer.close();
      window.removeEventListener('pointerdown', closeOutside, true);
      window.removeEventListener('scroll', closeOnScroll, true);
      window.removeEventListener('resize', closeOnResize);
    };
  }, [anchor]);

  return createPortal(
    // biome-ignore lint/a11y/noStaticElementInteractions lint/a11y/useKeyWithClickEvents: to the component tree the menu lies inside the row that opened it, which its clicks must not reach
    <div ref={panel} className="qn-menu" onClick={(event) => event.stopPropagation()}>
      {children}
    </div>,
    document.body,
  );
}

/** Below the button where there is room, else above it; their right edges in line. */
function place(panel: HTMLElement, anchor: HTMLElement): void {
  const { offsetWidth: width, offsetHeight: height } = panel;
  const { top, bottom, right } = anchor.getBoundingClientRect();
  const fitsBelow = bottom + gap + height < window.innerHeight - margin;
  const y = fitsBelow ? bottom + gap : Math.max(margin, top - height - gap);
  const x = Math.max(margin, Math.min(right - width, window.innerWidth - width - margin));
  panel.style.top = `${y}px`;
  panel.style.left = `${x}px`;
}
