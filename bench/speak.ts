import { readFileSync } from 'node:fs';
import type { Page } from 'playwright-core';
import type { BenchMicrophone } from './page/microphone';

declare const benchMicrophone: BenchMicrophone;

/** Sentences of 1.2 and 5 s, spoken by a program. What a speech server hears in them is its own. */
export type Sentence = 'short' | 'long';

/** Speaks into the page's microphone; resolves when the last word was said. */
export function say(page: Page, sentence: Sentence = 'short'): Promise<void> {
  const recording = readFileSync(new URL(`./speech/${sentence}.webm`, import.meta.url));
  return page.evaluate((text) => benchMicrophone.say(text), recording.toString('base64'));
}

export const liveMicrophones = (page: Page): Promise<number> =>
  page.evaluate(() => benchMicrophone.live());

export const answerMicrophone = (
  page: Page,
  how: Parameters<BenchMicrophone['answer']>[0],
): Promise<void> => page.evaluate((how) => benchMicrophone.answer(how), how);
