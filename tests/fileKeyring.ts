/**
 * Replaces the user's keyring by the file that `TEST_KEYRING_FILE` names. If that is not set, there
 * is no keyring. Tests and benchmarks load this module into the program ahead of its own code.
 */

import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { registerHooks } from 'node:module';

registerHooks({
  resolve: (specifier, context, next) =>
    specifier === '@napi-rs/keyring'
      ? { url: import.meta.url, shortCircuit: true }
      : next(specifier, context),
});

export class AsyncEntry {
  readonly #name: string;

  constructor(_program: string, name: string) {
    this.#name = name;
  }

  async getSecret(): Promise<Uint8Array | undefined> {
    const file = keyringFile();
    return existsSync(file) ? readFileSync(file) : undefined;
  }

  async setSecret(secret: Uint8Array): Promise<void> {
    const file = keyringFile();
    // Stores only the key. The program also writes an entry whose sole purpose is to open a locked
    // keyring, and this keyring is never locked.
    if (this.#name === 'Key of sealed texts') writeFileSync(file, secret, { mode: 0o600 });
  }
}

function keyringFile(): string {
  const file = process.env['TEST_KEYRING_FILE'];
  if (!file) throw new Error('This machine has no keyring');
  return file;
}
