import { spawnSync } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { availableParallelism, tmpdir } from 'node:os';
import { join } from 'node:path';
import { buildInto } from './build';
import { needChromium } from './chromium';

const bin = (name: string, ...args: string[]) => {
  const file = join('node_modules', '.bin', name);
  const { status } = spawnSync(file, args, {
    stdio: 'inherit',
    shell: process.platform === 'win32',
  });
  if (status !== 0) throw new Error(`${name} failed`);
};

const dir = mkdtempSync(join(tmpdir(), 'tembrel-test-'));
/** Each check by the words it is announced with; the first that fails ends the run. */
const checks: [name: string, check: () => void | Promise<void>][] = [
  ['types', () => bin('tsc')],
  ['lint', () => bin('biome', 'check', '--error-on-warnings', '.')],
  ['rules', () => bin('vitest', 'run', '--project', 'rules')],
  ['build', () => buildInto(dir)],
  [
    'journeys',
    () => {
      process.env.CHROMIUM = needChromium();
      process.env.APP_DIR = dir;
      // Each has a browser that plays sound in time: they need room, but mostly wait and listen.
      const workers = Math.max(1, Math.floor((availableParallelism() * 3) / 4));
      bin('vitest', 'run', '--project', 'journeys', `--maxWorkers=${workers}`);
    },
  ],
];

const passed: string[] = [];
try {
  for (const [name, check] of checks) {
    console.log(`\n— ${name}`);
    await check();
    passed.push(name);
  }
  console.log(`\nPassed: ${passed.join(', ')}`);
} catch (error) {
  console.error(`\n${error instanceof Error ? error.message : error}`);
  console.error(`Passed before it: ${passed.join(', ') || 'nothing'}`);
  process.exitCode = 1;
} finally {
  rmSync(dir, { recursive: true, force: true });
}
