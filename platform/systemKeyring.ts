import type { Keyring } from './keyringKeyStore.ts';

/** The keyring of the operating system: Secret Service, Keychain or Credential Manager. */
export function systemKeyring(program: string): Keyring {
  const entry = async () => {
    // Loaded when it is used, since a machine without it must still show the program.
    const { AsyncEntry } = await import('@napi-rs/keyring');
    // Otherwise Linux without a keyring would fall back to memory that is lost with the next start.
    return new AsyncEntry(program, 'Key of sealed texts', { linux: { store: 'secret-service' } });
  };
  return {
    read: async () => {
      const secret = await (await entry()).getSecret();
      return secret && Uint8Array.from(secret);
    },
    write: async (secret) => (await entry()).setSecret(secret),
  };
}
