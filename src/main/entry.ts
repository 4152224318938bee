import { PlatformUnavailable } from '#platform/application.ts';
import { createDesktopPlatform } from '#platform/createDesktopPlatform.ts';
import manifest from '../../package.json' with { type: 'json' };
import { createOsKeyProtection } from './keys/osKeyProtection.ts';
import { createLibraryService } from './library/libraryBridge.ts';
import { startInRole } from './roles.ts';

const platform = createDesktopPlatform({ name: manifest.productName, version: manifest.version });
const { keyStore, application } = platform;

try {
  const keyProtection = createOsKeyProtection(keyStore, application.facts.platform);
  await startInRole(platform, {
    keyProtection,
    library: createLibraryService(platform, { keyProtection, backups: null, aiConnections: null }),
    integrations: null,
    aiConnections: null,
  });
} catch (error) {
  // A person can do something about a missing browser or display; anything else is our mistake.
  if (!(error instanceof PlatformUnavailable)) throw error;
  process.stderr.write(`${error.message}\n`);
  application.exit(1);
}
