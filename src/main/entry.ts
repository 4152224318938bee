import { PlatformUnavailable } from '#platform/application.ts';
import { createDesktopPlatform } from '#platform/createDesktopPlatform.ts';
import manifest from '../../package.json' with { type: 'json' };
import { hasSealedFiles } from './keys/sealedFiles.ts';
import { startInRole } from './roles.ts';

const platform = createDesktopPlatform({
  name: manifest.productName,
  version: manifest.version,
  hasSealed: hasSealedFiles,
});
const { keyStore, application } = platform;

try {
  await startInRole(platform, async () => {
    const [
      { createOsKeyProtection },
      { createLibraryService },
      { createRollingBackups: startBackups },
      { createIntegrationsService },
      { createAiConnectionsService },
    ] = await Promise.all([
      import('./keys/osKeyProtection.ts'),
      import('./libraryService/libraryBridge.ts'),
      import('./export/rollingBackups.ts'),
      import('./crm/integrationsBridge.ts'),
      import('./aiConnections/aiConnectionsService.ts'),
    ]);
    const keyProtection = createOsKeyProtection(keyStore, application.facts.platform);
    const integrations = createIntegrationsService(platform, keyProtection);
    const aiConnections = createAiConnectionsService(platform);
    return {
      keyProtection,
      library: createLibraryService(platform, {
        keyProtection,
        startBackups,
        aiConnections,
        integrations,
      }),
      integrations,
      aiConnections,
    };
  });
} catch (error) {
  // The user can do something about what `PlatformUnavailable` reports, such as a missing browser.
  // Any other error counts as a fault of the program.
  if (!(error instanceof PlatformUnavailable)) throw error;
  process.stderr.write(`${error.message}\n`);
  application.exit(1);
}
