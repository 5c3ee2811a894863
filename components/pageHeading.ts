/** A page whose records are still being read has no heading yet. */
const lookAgainMs = 100;
const looks = 20;

/**
 * For when the control that had the focus is gone: the keyboard goes on from the page's heading and
 * not from the top of the app. A page within a page marks its own with `data-page-heading`.
 */
export function focusPageHeading(): void {
  focusHeading(looks);
}

/** The same, but only where nothing has the focus: what was pressed went with its page. */
export function rescueFocus(): void {
  if (document.activeElement === document.body) focusHeading(looks);
}

function focusHeading(left: number): void {
  const heading = ['[data-page-heading]', 'h1', 'h2']
    .map((title) => document.querySelector<HTMLElement>(`#main ${title}`))
    .find(Boolean);
  if (heading) {
    heading.tabIndex = -1;
    heading.focus();
  } else if (left > 0) {
    setTimeout(() => {
      if (document.activeElement === document.body) focusHeading(left - 1);
    }, lookAgainMs);
  }
}
