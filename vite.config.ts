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
      // The script takes over the stored theme, so nothing may be painted before it. An attribute
      // in the page itself would not survive the build.
      transformIndexHtml: {
        order: 'post',
        handler: (html) => html.replace('<script type="module"', '$& blocking="render"'),
      },
    },
  ],
  // The other format puts into a worker at once what it would load only for a question that needs it.
  worker: { format: 'es', plugins: () => notices.ofWorkers },
  build: {
    outDir: '../dist/pages',
    emptyOutDir: true,
    // The content policy of the pages forbids data addresses for anything but images.
    assetsInlineLimit: 0,
    target: 'esnext',
    // Read from the disk, not from a network.
    chunkSizeWarningLimit: 4_000,
    rolldownOptions: {
      onwarn(warning, tell) {
        // Meant for servers that render pages. There is none.
        if (warning.code === 'MODULE_LEVEL_DIRECTIVE') return;
        // The solver asks for it in Node alone.
        if (warning.message.includes('Module "node:module" has been externalized')) return;
        tell(warning);
      },
    },
  },
});
