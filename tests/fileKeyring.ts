/**
 * Loaded into the program ahead of its own code, and only by tests: takes the place of the user's
 * keyring. What the program keeps there lies in a file; where no file is named, there is no keyring.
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
    // It is never locked, so what only opens a keyring need not be kept.
    if (this.#name === 'Key of sealed texts') writeFileSync(file, secret, { mode: 0o600 });
  }
}

function keyringFile(): string {
  const file = process.env['TEST_KEYRING_FILE'];
  if (!file) throw new Error('This machine has no keyring');
  return file;
}
