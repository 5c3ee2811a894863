import { availableParallelism } from 'node:os';
import { buildDevice, converge } from '../bench/converge/converge';

// Devices of one account change things at random and meet again: npm run converge -- 17 50 checks
// the seed 17 with 50 rounds, 1-300 many seeds one after another.
const [seeds = '1-20', rounds = '50'] = process.argv.slice(3);
const [first = 1, last = first] = seeds.split('-').map(Number);
const device = await buildDevice();
let next = first;
let failed = 0;

async function work(): Promise<void> {
  while (next <= last) {
    const seed = next++;
    const fault = await converge(seed, Number(rounds), device.file).catch(
      (error) => `${error?.stack ?? error}`,
    );
    if (!fault) continue;
    failed++;
    console.log(`Seed ${seed}: ${fault}`);
  }
}

const workers = Math.min(last - first + 1, Math.max(1, Math.floor(availableParallelism() / 2)));
await Promise.all(Array.from({ length: workers }, work));
device.remove();
console.log(`${last - first + 1 - failed} of ${last - first + 1} seeds end well`);
process.exit(failed ? 1 : 0);
