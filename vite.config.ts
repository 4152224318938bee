import { readFileSync } from 'node:fs';
import { defineConfig } from 'vite';
import { thirdPartyNotices } from './scripts/thirdPartyNotices.ts';

const { version } = JSON.parse(readFileSync(new URL('package.json', import.meta.url), 'utf8'));
const notices = thirdPartyNotices();

export default defineConfig({
  root: 'planner-ui',
  define: { __APP_VERSION__: JSON.stringify(version) },
  plugins: [
    notices.ofPages,
    {
      name: 'theme-from-first-frame',
      apply: 'build',
      // Nothing may be painted before the script has applied the stored theme. The attribute is
      // added after the build, because the build would drop it from the page's source.
      transformIndexHtml: {
        order: 'post',
        handler: (html) => html.replace('<script type="module"', '$& blocking="render"'),
      },
    },
  ],
  // In the default format `iife`, dynamic imports become part of a worker's file, so that each
  // worker would load what only some questions need.
  worker: { format: 'es', plugins: () => notices.ofWorkers },
  build: {
    outDir: '../dist/pages',
    emptyOutDir: true,
    // The content policy of the pages forbids data addresses for anything but images.
    assetsInlineLimit: 0,
    target: 'esnext',
    // The pages are read from the disk, so large chunks cost little.
    chunkSizeWarningLimit: 4_000,
    rolldownOptions: {
      onwarn(warning, tell) {
        // The directive "use client" in a package concerns only pages that a server renders.
        if (warning.code === 'MODULE_LEVEL_DIRECTIVE') return;
        // The solver imports this module only in Node.
        if (warning.message.includes('Module "node:module" has been externalized')) return;
        tell(warning);
      },
    },
  },
});
