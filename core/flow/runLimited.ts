/** Runs a job for every item, in order, with at most `atOnce` at a time; one result for each item. */
export function runLimited<Item, Result>(
  items: readonly Item[],
  atOnce: number,
  job: (item: Item, index: number) => Promise<Result>,
): Promise<Result>[] {
  const waiting: (() => void)[] = [];
  let free = atOnce;
  const turn = async () => {
    if (free > 0) free--;
    else await new Promise<void>((go) => waiting.push(go));
  };
  const done = () => {
    const next = waiting.shift();
    if (next) next();
    else free++;
  };
  return items.map((item, index) =>
    turn()
      .then(() => job(item, index))
      .finally(done),
  );
}
