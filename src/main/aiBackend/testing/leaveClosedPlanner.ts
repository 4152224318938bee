import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { KeyringKeyStore } from '#platform/keyringKeyStore.ts';
import manifest from '../../../../package.json' with { type: 'json' };
import { getOrCreateDataKey } from '../../keys/dataKeyCustody.ts';
import { openLibraryStore } from '../../library/libraryStore.ts';

const FILE_KEYRING = join(import.meta.dirname, '../../../../tests/fileKeyring.ts');

/**
 * Fills a user's settings folder as a planner leaves it after making a library with one household.
 * Also returns the environment variables with which other processes find this library.
 */
export async function leaveClosedPlanner(settings: string) {
  const userDataFolder = join(settings, manifest.productName);
  mkdirSync(userDataFolder);
  const keyringFile = join(settings, 'keyring');
  const keyring = {
    read: async () => (existsSync(keyringFile) ? Uint8Array.from(readFileSync(keyringFile)) : null),
    keep: async (secret: Uint8Array) => writeFileSync(keyringFile, secret),
  };
  const keyStore = new KeyringKeyStore(keyring, () => false);
  const codec = { keyStore, ensureOsKeyProtection: async () => true };
  const key = await getOrCreateDataKey(codec, userDataFolder);
  const library = openLibraryStore({ file: join(userDataFolder, 'library.db'), key });
  library.createClient({ name: 'Lee' });
  library.close();
  return {
    userDataFolder,
    keyringFile,
    environment: {
      XDG_CONFIG_HOME: settings,
      APPDATA: settings,
      NODE_OPTIONS: `--import=${pathToFileURL(FILE_KEYRING).href}`,
      TEST_KEYRING_FILE: keyringFile,
    },
  };
}
