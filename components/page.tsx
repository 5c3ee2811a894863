/*
 * Gives a screen its frame: an optional header with Back, titles and actions, then the body. Width
 * and tint reach the stylesheet as classes, the tint's colour also as the custom property
 * `--tint`.
 */
import type { CSSProperties, ReactNode } from 'react';
import { IconButton } from './button';
import { classNames } from './classNames';
import { goBack } from './router';
import './page.css';

export interface PageProps {
  /**
   * Becomes the `h1`, which `focusPageHeading` falls back on where nothing in `#main` is marked
   * with `data-page-heading`.
   */
  title?: ReactNode;
  /**
   * Shows only along with a title, `back` or actions, as does the eyebrow: neither brings up the
   * header by itself.
   */
  subtitle?: ReactNode;
  eyebrow?: ReactNode;
  actions?: ReactNode;
  /** Where Back leads when the page was opened directly. */
  back?: string;
  /** A colour that glows behind the top of the page. */
  tint?: string;
  width?: 'normal' | 'narrow' | 'full';
  className?: string;
  children?: ReactNode;
}

export function Page({
  title,
  subtitle,
  eyebrow,
  actions,
  back,
  tint,
  width = 'normal',
  className,
  children,
}: PageProps) {
  // `back` both turns the button on and is handed to `goBack` as the place to fall back on.
  return (
    <div
      className={classNames('qn-page', `qn-page--${width}`, tint && 'qn-page--tinted', className)}
      style={tint ? ({ '--tint': tint } as CSSProperties) : undefined}
    >
      {(title || back || actions) && (
        <header className="qn-page__header">
          {back && (
            <IconButton
              icon="chevron-left"
              label="Back"
              variant="solid"
              onClick={() => goBack(back)}
            />
          )}
          <div className="qn-page__titles">
            {eyebrow && <p className="qn-page__eyebrow">{eyebrow}</p>}
            {title && <h1>{title}</h1>}
          </div>
          {actions && <div className="qn-page__actions">{actions}</div>}
          {subtitle && <p className="qn-page__subtitle">{subtitle}</p>}
        </header>
      )}
      <div className="qn-page__body">{children}</div>
    </div>
  );
}
