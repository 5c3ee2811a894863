import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { TestProject } from 'vitest/node';
import { buildInto } from '../scripts/build';
import { serveSite } from '../scripts/site';

declare module 'vitest' {
  interface ProvidedContext {
    /** The built app's folder, for servers that serve it themselves. */
    appDir: string;
    /** The built app, served without an account server. */
    site: string;
  }
}

/** Builds the app once for all journeys, apart from `dist`, which someone may be looking at. */
export default async function setup(project: TestProject): Promise<() => Promise<void>> {
  const own = await mkdtemp(join(tmpdir(), 'tembrel-journeys-'));
  // The processes of the tests end before their browsers have tidied up after themselves.
  process.env.TMPDIR = own;
  const dir = process.env.APP_DIR ?? join(own, 'app');
  if (!process.env.APP_DIR) await buildInto(dir);
  const site = await serveSite(dir, 0);
  project.provide('appDir', dir);
  project.provide('site', site.url);
  return async () => {
    await site.close();
    await rm(own, { recursive: true, force: true, maxRetries: 5, retryDelay: 200 });
  };
}
