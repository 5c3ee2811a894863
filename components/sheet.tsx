import { type ReactNode, useId, useRef } from 'react';
import { createPortal } from 'react-dom';
import { IconButton } from './button';
import { classNames } from './classNames';
import type { LayerKind } from './layers';
import { useModal } from './modal';
import { useMountTransition } from './transition';
import './sheet.css';

export interface SheetProps {
  open: boolean;
  /** Called by the scrim, Escape and the Close button; the caller owns `open`. */
  onClose(): void;
  title?: ReactNode;
  description?: ReactNode;
  footer?: ReactNode;
  size?: 'sm' | 'md' | 'lg' | 'full';
  /** Without the header, whose place the content takes. */
  bare?: boolean;
  /** The accessible name of a sheet without a title. */
  label?: string;
  /** The chat is a sheet on the phone, on a level of its own. */
  layer?: Extract<LayerKind, 'sheet' | 'chat'>;
  className?: string;
  children?: ReactNode;
}

/** A modal panel: from the bottom edge on narrow screens, in the middle on wide ones. */
export function Sheet({
  open,
  onClose,
  title,
  description,
  footer,
  size = 'md',
  bare,
  label,
  layer = 'sheet',
  className,
  children,
}: SheetProps) {
  const { mounted, visible } = useMountTransition(open);
  const panel = useRef<HTMLDivElement>(null);
  // Only the frame opens a page as a sheet.
  const level = useModal(layer, open, panel, onClose, { ofPage: size === 'full' });
  const id = useId();
  if (!mounted) return null;

  return createPortal(
    // biome-ignore lint/a11y/noStaticElementInteractions: to the component tree a sheet lies inside the row or form that opened it, whose handlers its clicks and submits must not reach
    <div
      className={classNames('qn-sheet-root', `qn-sheet-root--${level}`, `qn-sheet-root--${size}`)}
      data-state={visible ? 'open' : 'closed'}
      role="presentation"
      onClick={(event) => event.stopPropagation()}
      onSubmit={(event) => event.stopPropagation()}
    >
      {/* biome-ignore lint/a11y/noStaticElementInteractions: Escape and the Close button do the same */}
      <div className="qn-sheet__scrim" role="presentation" onClick={() => onClose()} />
      <div
        ref={panel}
        className={classNames('qn-sheet', `qn-sheet--${size}`, className)}
        role="dialog"
        aria-modal="true"
        aria-labelledby={title && !bare ? `${id}-title` : undefined}
        aria-describedby={description && !bare ? `${id}-text` : undefined}
        aria-label={
          title && !bare ? undefined : (label ?? (typeof title === 'string' ? title : undefined))
        }
        tabIndex={-1}
      >
        {size !== 'full' && <span className="qn-sheet__handle" aria-hidden="true" />}
        {!bare && (
          <header className="qn-sheet__header">
            {title && (
              <h2 className="qn-sheet__title" id={`${id}-title`}>
                {title}
              </h2>
            )}
            {description && (
              <p className="qn-sheet__description" id={`${id}-text`}>
                {description}
              </p>
            )}
            <IconButton
              className="qn-sheet__close"
              icon="close"
              label="Close"
              variant="solid"
              size="sm"
              onClick={() => onClose()}
            />
          </header>
        )}
        <div className="qn-sheet__body">{children}</div>
        {footer && <footer className="qn-sheet__footer">{footer}</footer>}
      </div>
    </div>,
    document.body,
  );
}
