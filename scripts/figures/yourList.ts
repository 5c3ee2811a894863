import type { Page } from 'playwright-core';
import { writeRecords } from '../../bench/records';
import { untilTidy } from './aside';
import { during } from './clock';

const items = 1000;
const dayMs = 86_400_000;

declare const turnMinute: () => void;

/** Lets a test have the next minute at once. */
export function installMinutes(): void {
  const { setInterval } = window;
  const everyMinute: (() => void)[] = [];
  const keep = (tick: () => void, ms?: number) => {
    if (ms === 60_000) everyMinute.push(tick);
    return setInterval(tick, ms);
  };
  Object.assign(window, {
    setInterval: keep,
    turnMinute: () => {
      for (const tick of everyMinute) tick();
    },
  });
}

const pages = {
  'Your list': '/list',
  Connections: '/settings/connections',
  'What your hosts can see': '/settings/hosts-see',
  'About me': '/settings/about-me',
  'What your hosts remember': '/settings/memory',
};

/** The pages on which the listener rules what the hosts know, with a long list. */
export async function noteYourList(
  page: Page,
  note: (what: string, ms: number, limit: string) => void,
): Promise<void> {
  const tracker = Array.from({ length: items }, (_, i) => ({
    id: `item-${i}`,
    what: `Thing ${i}`,
    kind: ['todo', 'bill', 'deadline', 'waiting'][i % 4],
    due: i % 3 ? new Date(Date.now() + (i % 60) * dayMs).toISOString().slice(0, 10) : undefined,
    source: { type: 'you', label: 'You added it' },
    status: 'open',
    key: `thing ${i}`,
  }));
  await writeRecords(page, { tracker });
  await page.reload();
  await untilTidy(page);
  const open = (path: string) =>
    page.evaluate((path) => {
      location.hash = path;
    }, path);
  for (const [title, path] of Object.entries(pages)) {
    // What counts is the page, not the fetching of its code.
    await open(path);
    await page.waitForTimeout(1500);
    await open('/hosts');
    await page.waitForTimeout(500);
    const { blockedMs } = await during(page, () => open(path));
    note(`${title} opens: blocked for`, blockedMs, '50 ms');
  }
  await open('/list');
  // The page's first click makes its sound ready, which is another matter.
  await page.mouse.click(2, 2);
  await page.waitForTimeout(2000);
  // Looked up by its name, it would take the page a second.
  const tick = await during(page, () => page.locator('.qn-item__tick').first().click());
  note(`one of ${items} items is ticked off: blocked for`, tick.blockedMs, '50 ms');
  const minute = await during(page, () => page.evaluate(() => turnMinute()));
  note('and a minute turns: blocked for', minute.blockedMs, '50 ms');
  await open('/library');
}
