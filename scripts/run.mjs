// Runs one of the project's TypeScript files: node scripts/run.mjs bench/world.ts
import { install, root } from './install.mjs';

install();
const { runnerImport } = await import('vite');
await runnerImport(`${root}/${process.argv[2]}`, {
  root,
  logLevel: 'warn',
  resolve: { alias: { '@': root } },
});
