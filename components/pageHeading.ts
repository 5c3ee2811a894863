/**
 * For when the control that had the focus is gone: the keyboard goes on from the page's heading and
 * not from the top of the app. A page within a page marks its own with `data-page-heading`.
 */
export function focusPageHeading(): void {
  const heading =
    document.querySelector<HTMLElement>('#main [data-page-heading]') ??
    document.querySelector<HTMLElement>('#main h1');
  if (!heading) return;
  heading.tabIndex = -1;
  heading.focus();
}

/** The same, but only where nothing has the focus: what was pressed went with its page. */
export function rescueFocus(): void {
  if (document.activeElement === document.body) focusPageHeading();
}
