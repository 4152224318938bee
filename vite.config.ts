import { readFileSync } from 'node:fs';
import { defineConfig } from 'vite';

const { version } = JSON.parse(readFileSync(new URL('package.json', import.meta.url), 'utf8'));

export default defineConfig({
  root: 'planner-ui',
  define: { __APP_VERSION__: JSON.stringify(version) },
  build: {
    outDir: '../dist/pages',
    emptyOutDir: true,
    // The content policy of the pages forbids data addresses for anything but images.
    assetsInlineLimit: 0,
    target: 'esnext',
  },
});
