import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { onTestFinished } from 'vitest';
import { FakeKeyStore } from '../../keys/testing/fakeKeyStore.ts';

/** A folder of user data, with the key store that seals what lies there. */
export function sealedFolder() {
  const userDataDir = mkdtempSync(join(tmpdir(), 'connections-'));
  onTestFinished(() => rmSync(userDataDir, { recursive: true, force: true }));
  const keyStore = new FakeKeyStore();
  const codec = { keyStore, ensureOsKeyProtection: async () => true };
  return { userDataDir, keyStore, codec };
}
