import { build } from 'vite';

/** The scripts that run ahead of the pages, one for each kind of window. */
const BRIDGES = ['plannerBridge', 'presentationBridge'];

// A test runner names its own environment, under which React would bring its development checks.
process.env['NODE_ENV'] = 'production';

await build({ logLevel: 'warn' });
for (const name of BRIDGES) {
  await build({
    configFile: false,
    logLevel: 'warn',
    publicDir: false,
    build: {
      outDir: 'dist/bridges',
      emptyOutDir: false,
      target: 'esnext',
      lib: {
        entry: `window-bridge/${name}.ts`,
        name,
        formats: ['iife'],
        fileName: () => `${name}.js`,
      },
    },
  });
}
