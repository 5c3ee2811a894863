import { defineConfig } from 'vitest/config';

export default defineConfig({
  test: {
    projects: [
      {
        extends: './vite.config.ts',
        test: {
          name: 'rules',
          include: ['{app,stores,components,core,screens,bench,scripts}/**/*.test.{ts,tsx}'],
          environment: 'node',
          setupFiles: ['./bench/setup.ts'],
          // A computer that is busy with other things must not fail a test.
          testTimeout: 20_000,
        },
      },
      {
        extends: './vite.config.ts',
        test: {
          name: 'journeys',
          include: ['journeys/**/*.journey.ts'],
          environment: 'node',
          globalSetup: './journeys/setup.ts',
          // The files that a process runs one after the other share its browser.
          isolate: false,
          testTimeout: 90_000,
          expect: { poll: { timeout: 10_000 } },
          // What is heard is measured to the tenth of a second, which a busy computer can spoil.
          retry: 1,
          hookTimeout: 60_000,
          // Of the tests that listen side by side.
          maxConcurrency: 3,
        },
      },
    ],
  },
});
