import { createHash } from 'node:crypto';
import { readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import react from '@vitejs/plugin-react';
import { defineConfig, type Plugin } from 'vite';

/**
 * Names the build's files for the offline worker, which reads them from assets.js. The page's own
 * hash makes a worker of another version of it, also when only the page has changed.
 */
const assetList: Plugin = {
  name: 'tembrel-asset-list',
  apply: 'build',
  // Some of the bundle's files are left out at the very end: only the folder knows.
  writeBundle({ dir = 'dist' }) {
    const paths = readdirSync(join(dir, 'assets')).map((name) => `/assets/${name}`);
    const files = readdirSync(dir, { recursive: true, encoding: 'utf8' });
    const page = files.find((name) => name.endsWith('.html')) ?? 'index.html';
    const hash = createHash('sha256')
      .update(readFileSync(join(dir, page)))
      .digest('hex');
    const list = `self.tembrelAssets = ${JSON.stringify(paths)};\n`;
    writeFileSync(join(dir, 'assets.js'), `// ${hash.slice(0, 16)}\n${list}`);
  },
};

export default defineConfig({
  plugins: [react(), assetList],
  resolve: { alias: { '@': fileURLToPath(new URL('.', import.meta.url)) } },
  // As modules they leave out what they don't use, the code that is fetched later among it.
  worker: { format: 'es' },
  server: { port: 5173, strictPort: true },
  build: {
    target: 'es2022',
    // The bench has pages of its own to measure.
    rolldownOptions: { input: process.env.BUILD_PAGE ?? 'index.html' },
    // A journey holds the first load to its size, compressed; who starts the app needs no advice.
    chunkSizeWarningLimit: 1000,
  },
});
