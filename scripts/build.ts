import { spawnSync } from 'node:child_process';
import { readdirSync, statSync } from 'node:fs';
import { join, resolve } from 'node:path';

const sources = [
  ...['app', 'components', 'core', 'public', 'screens', 'stores'],
  ...['index.html', 'package.json', 'package-lock.json', 'vite.config.ts'],
];

/** The newest change under a path; a folder counts too, for a file may have left it. */
function changedAt(path: string): number {
  const stat = statSync(path, { throwIfNoEntry: false });
  if (!stat) return 0;
  const inside = stat.isDirectory() ? readdirSync(path).map((n) => changedAt(join(path, n))) : [];
  return Math.max(stat.mtimeMs, ...inside);
}

/** The folder of the built app, built anew when a source is younger than it. */
export async function builtApp(): Promise<string> {
  const dir = resolve('dist');
  const built = statSync(join(dir, 'index.html'), { throwIfNoEntry: false })?.mtimeMs ?? 0;
  if (sources.some((source) => changedAt(resolve(source)) > built)) await buildInto(dir);
  return dir;
}

/** A process of its own, for the one that asks may run in another mode, such as a test's. */
export async function buildInto(dir: string, page = 'index.html'): Promise<void> {
  const vite = resolve('node_modules/vite/bin/vite.js');
  // Tests and measurements may build at the same time, each into a folder of its own.
  const args = [vite, 'build', '--bypass-lock', '--logLevel', 'warn'];
  args.push('--outDir', dir, '--emptyOutDir');
  const env = { ...process.env, NODE_ENV: 'production', BUILD_PAGE: page };
  const { status } = spawnSync(process.execPath, args, { stdio: 'inherit', env });
  if (status !== 0) throw new Error('The build failed');
}
