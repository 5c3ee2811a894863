import { availableParallelism } from 'node:os';
import { converge } from '../bench/converge/converge';
import { buildDevice } from '../bench/converge/thread';

// Devices of one account change things at random and meet again: npm run converge -- 17 50 checks
// the seed 17 with 50 rounds, 1-300 many seeds. With a third word it prints the story of every record
// that has it in it: npm run converge -- 17 50 B9
const [seeds = '1-20', rounds = '50', follow] = process.argv.slice(3);
const [first = 1, last = first] = seeds.split('-').map(Number);
const device = await buildDevice();
let next = first;
let done = 0;
let failed = 0;

async function work(): Promise<void> {
  while (next <= last) {
    const seed = next++;
    const fault = await converge(seed, Number(rounds), { code: device.file, follow }).catch(
      (error) => `${error?.stack ?? error}`,
    );
    done++;
    if (!fault) continue;
    failed++;
    console.log(`Seed ${seed}: ${fault}`);
  }
}

const workers = Math.min(last - first + 1, Math.max(1, Math.floor(availableParallelism() / 2)));
const finish = () => {
  device.remove();
  console.log(`${done - failed} of ${done} seeds end well`);
  process.exit(failed || next <= last ? 1 : 0);
};
// Whoever runs out of time still hears how far it came.
process.on('SIGTERM', finish);
await Promise.all(Array.from({ length: workers }, work));
finish();
