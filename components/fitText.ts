import { type RefObject, useLayoutEffect, useRef } from 'react';

/** Pixels. Smaller letters are no longer read at a glance; from there the room grows. */
const smallest = 15;

/**
 * Writes a text as large as the room around it allows: the style sheet gives its largest size, and
 * the room its least height.
 */
export function useFittedText<Element extends HTMLElement>(
  text: string,
): RefObject<Element | null> {
  const element = useRef<Element>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another text, another size
  useLayoutEffect(() => {
    const own = element.current;
    const room = own?.parentElement;
    if (!own || !room) return;
    const resize = () => {
      own.style.fontSize = '';
      const height = Number.parseFloat(getComputedStyle(room).minHeight);
      let size = Number.parseFloat(getComputedStyle(own).fontSize);
      while (size > smallest && own.offsetHeight > height) {
        size = Math.max(smallest, size - 1);
        own.style.fontSize = `${size}px`;
      }
    };
    resize();
    const watch = new ResizeObserver(resize);
    watch.observe(room);
    return () => watch.disconnect();
  }, [text]);
  return element;
}
