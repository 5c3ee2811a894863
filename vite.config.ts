import { fileURLToPath } from 'node:url';
import react from '@vitejs/plugin-react';
import { defineConfig, type Plugin } from 'vite';

/** Names the build's files for the offline worker, which reads them from assets.js. */
const assetList: Plugin = {
  name: 'tembrel-asset-list',
  apply: 'build',
  generateBundle(_, bundle) {
    const assets = Object.keys(bundle).filter((name) => name.startsWith('assets/'));
    const paths = assets.map((name) => `/${name}`);
    this.emitFile({
      type: 'asset',
      fileName: 'assets.js',
      source: `self.tembrelAssets = ${JSON.stringify(paths)};\n`,
    });
  },
};

export default defineConfig({
  plugins: [react(), assetList],
  resolve: { alias: { '@': fileURLToPath(new URL('.', import.meta.url)) } },
  server: { port: 5173, strictPort: true },
  // The bench has pages of its own to measure.
  build: { target: 'es2022', rolldownOptions: { input: process.env.BUILD_PAGE ?? 'index.html' } },
});
