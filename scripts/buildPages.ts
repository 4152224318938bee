import { build } from 'vite';
import { DESKTOP_API_KEY, DESKTOP_CHANNELS } from '#window-bridge/desktopApi.ts';
import { CLIENT_PRESENTATION_CHANNELS } from '#window-bridge/presentationApi.ts';

/**
 * For each kind of window, the object that its bridge script puts into the page, with its channels.
 */
const BRIDGES = {
  plannerBridge: { object: DESKTOP_API_KEY, channels: DESKTOP_CHANNELS },
  presentationBridge: { object: 'clientPresentation', channels: CLIENT_PRESENTATION_CHANNELS },
};

/**
 * Keeps only the channel of each row in a table of channels, because the bridge script needs
 * nothing else.
 */
const channelOnly = (_name: string, member: { readonly channel?: unknown }) =>
  typeof member.channel === 'string' ? member.channel : member;

// A test runner sets another value here, which would add React's development checks to the pages.
process.env['NODE_ENV'] = 'production';

await build({ logLevel: 'warn' });
for (const [name, bridge] of Object.entries(BRIDGES)) {
  await build({
    configFile: false,
    logLevel: 'warn',
    publicDir: false,
    define: { __BRIDGE__: JSON.stringify(bridge, channelOnly) },
    build: {
      outDir: 'dist/bridges',
      emptyOutDir: false,
      target: 'esnext',
      lib: {
        entry: 'window-bridge/windowBridge.ts',
        name,
        formats: ['iife'],
        fileName: () => `${name}.js`,
      },
    },
  });
}
