import type { Host } from '@/core/db';

/** Those hosts that something is true of, by their names. */
export const hostNames = (hosts: readonly Host[], isMeant: (host: Host) => boolean): string =>
  hosts
    .filter(isMeant)
    .map(({ name }) => name)
    .join(', ');
