/** Runs each job it is given, in order, with at most `atOnce` at a time. */
export function slots(atOnce: number): <Result>(job: () => Promise<Result>) => Promise<Result> {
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
  return (job) => turn().then(job).finally(done);
}

/** The same for each server by itself: a slow one holds up no other. */
export function slotsByHost(atOnce: number) {
  const hosts = new Map<string, ReturnType<typeof slots>>();
  return <Result>(url: string, job: () => Promise<Result>): Promise<Result> => {
    const host = URL.canParse(url) ? new URL(url).host : '';
    const inTurn = hosts.get(host) ?? slots(atOnce);
    hosts.set(host, inTurn);
    return inTurn(job);
  };
}

/** The same for every item of a list; one result for each. */
export function runLimited<Item, Result>(
  items: readonly Item[],
  atOnce: number,
  job: (item: Item, index: number) => Promise<Result>,
): Promise<Result>[] {
  const inTurn = slots(atOnce);
  return items.map((item, index) => inTurn(() => job(item, index)));
}
