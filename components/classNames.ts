/** Joins the class names that are given, so a condition can stand in the list. */
export function classNames(...names: (string | false | null | undefined)[]): string {
  return names.filter(Boolean).join(' ');
}
