import type { Host } from '@/core/db';
import { wordRegex } from '@/core/text';

/** The one host a line speaks to by name: "Leo, what do you say?", "Isn't it, Leo?" */
export function addressedHostInLine<H extends Pick<Host, 'name'>>(
  text: string,
  hosts: readonly H[],
): H | undefined {
  const addressed = hosts.filter(({ name }) => {
    if (!name.trim()) return false;
    const known = wordRegex([name.trim()]).source;
    const first = `(?:^|[.!?。！？])\\s*["“'‘¿¡]?${known}\\s*[,:!?，：！？]`;
    const last = `[,，]\\s*${known}\\s*[?!？！.。]?\\s*$`;
    return new RegExp(`${first}|${last}`, 'iu').test(text);
  });
  return addressed.length === 1 ? addressed[0] : undefined;
}

export const asksSomething = (text: string) => /[?？؟]/.test(text);
