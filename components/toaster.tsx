/*
 * Shows the items of the toast store in one live region and chooses whether it stands at the top
 * or the bottom. The place is worked out when the number of toasts changes, from whether the list
 * would cover the focused element. A toast's action and its close button both end in
 * `dismissToast`; the `leaving` mark then sets the class for the way out until the store drops the
 * item.
 */
import { useLayoutEffect, useRef } from 'react';
import { IconButton } from './button';
import { classNames } from './classNames';
import { Icon, type IconName } from './icon';
import { dismissToast, type ToastItem, type ToastTone, toastStore } from './toast';
import './toaster.css';

const toneIcons: Record<ToastTone, IconName> = {
  default: 'info',
  success: 'circle-check',
  error: 'circle-alert',
};

/** The notices at the bottom of the screen; the frame mounts one. */
export function Toaster() {
  const items = toastStore((state) => state.items);
  const list = useRef<HTMLDivElement>(null);
  const count = items.length;
  // biome-ignore lint/correctness/useExhaustiveDependencies: one more toast takes more room
  useLayoutEffect(() => {
    // Runs before the browser paints, so the trial placement at the bottom is not seen. The place
    // is written straight to the element and needs no second render.
    if (list.current) list.current.dataset.place = coversPressed(list.current) ? 'top' : 'bottom';
  }, [count]);
  return (
    <div ref={list} className="qn-toaster" aria-live="polite">
      {items.map((item) => (
        <Toast key={item.id} {...item} />
      ))}
    </div>
  );
}

/** Whether the toasts lie over the button that they are about, which may be pressed again. */
function coversPressed(list: HTMLElement): boolean {
  const pressed = document.activeElement;
  // With the focus on the body nothing is pressed, and a button within a toast is no reason to
  // move the list.
  if (!pressed || pressed === document.body || list.contains(pressed)) return false;
  // Measured at the bottom wherever the list stood before; from the top it would find no overlap
  // and jump back down.
  list.dataset.place = 'bottom';
  const toasts = list.getBoundingClientRect();
  const button = pressed.getBoundingClientRect();
  // Only heights are compared: toasts from 700 to 760 cover a button from 740 to 780, as 780 > 700
  // and 740 < 760.
  return toasts.height > 0 && button.bottom > toasts.top && button.top < toasts.bottom;
}

function Toast({ id, title, description, tone = 'default', action, leaving }: ToastItem) {
  return (
    <div
      className={classNames('qn-toast', `qn-toast--${tone}`, leaving && 'qn-toast--leaving')}
      role={tone === 'error' ? 'alert' : 'status'}
    >
      <Icon name={toneIcons[tone]} size={20} className="qn-toast__icon" />
      <div className="qn-toast__text">
        <p className="qn-toast__title">{title}</p>
        {description && <p className="qn-toast__description">{description}</p>}
      </div>
      {action && (
        <button
          type="button"
          className="qn-toast__action"
          onClick={() => {
            // The toast goes right after the call and does not wait for work that the action
            // starts.
            action.onClick();
            dismissToast(id);
          }}
        >
          {action.label}
        </button>
      )}
      <IconButton
        className="qn-toast__close"
        icon="close"
        label="Dismiss"
        size="sm"
        onClick={() => dismissToast(id)}
      />
    </div>
  );
}
