import { setTimeout as wait } from 'node:timers/promises';
import { KEYRING_SEAL_TAG, type KeyStore, type OpenedSecret } from './keyStore.ts';

/** Keeps one secret for the current user. Each call rejects where there is no keyring. */
export interface Keyring {
  /** Null if no secret is stored. Some keyrings also return null while they are locked. */
  read(): Promise<Uint8Array<ArrayBuffer> | null>;
  /**
   * Stores the secret, unless the keyring already holds one. A locked keyring is opened first,
   * because it may hold one without showing it.
   */
  keep(secret: Uint8Array<ArrayBuffer>): Promise<void>;
}

const TAG = Buffer.from(KEYRING_SEAL_TAG, 'latin1');
const NONCE_LENGTH = 12;
const KEY_LENGTH = 32;

/** The time that another process gets to store a key, if it found none at the same moment. */
const OTHER_WRITER_MS = 200;

/**
 * Seals texts with AES-256-GCM under one random key that lies in the user's keyring. A sealed text
 * is the version tag, a nonce of its own, and the ciphertext with its check value.
 */
export class KeyringKeyStore implements KeyStore {
  readonly #keyring: Keyring;
  readonly #hasSealed: () => boolean;
  #key: Promise<CryptoKey> | null = null;
  #isKeyringFound = false;

  /**
   * If the keyring returns no key, a new one is made, but not if `hasSealed` returns true: a new
   * key could not open data that is sealed already.
   */
  constructor(keyring: Keyring, hasSealed: () => boolean) {
    this.#keyring = keyring;
    this.#hasSealed = hasSealed;
  }

  /**
   * "gnome_libsecret" stands for all keyrings with the Secret Service interface, such as GNOME's
   * keyring and KDE's wallet.
   */
  get linuxBackend(): string {
    return this.#isKeyringFound ? 'gnome_libsecret' : 'basic_text';
  }

  async isAvailable(): Promise<boolean> {
    return this.#currentKey().then(
      () => true,
      () => false,
    );
  }

  async seal(text: string): Promise<Uint8Array> {
    const key = await this.#currentKey();
    const iv = crypto.getRandomValues(new Uint8Array(NONCE_LENGTH));
    const algorithm = { name: 'AES-GCM', iv, additionalData: TAG };
    const sealed = await crypto.subtle.encrypt(algorithm, key, Buffer.from(text));
    return Buffer.concat([TAG, iv, new Uint8Array(sealed)]);
  }

  async open(sealed: Uint8Array): Promise<OpenedSecret> {
    const bytes = Buffer.from(sealed);
    if (!bytes.subarray(0, TAG.length).equals(TAG)) {
      throw new Error('These bytes were not sealed by this key store');
    }
    const key = await this.#currentKey();
    const iv = bytes.subarray(TAG.length, TAG.length + NONCE_LENGTH);
    const algorithm = { name: 'AES-GCM', iv, additionalData: TAG };
    const text = await crypto.subtle.decrypt(
      algorithm,
      key,
      bytes.subarray(TAG.length + NONCE_LENGTH),
    );
    return { text: Buffer.from(text).toString(), shouldReEncrypt: false };
  }

  /** The key is read once. A keyring that was missing or locked is asked again the next time. */
  async #currentKey(): Promise<CryptoKey> {
    this.#key ??= readOrMakeKey(this.#keyring, this.#hasSealed);
    try {
      const key = await this.#key;
      this.#isKeyringFound = true;
      return key;
    } catch (error) {
      this.#key = null;
      throw error;
    }
  }
}

async function readOrMakeKey(keyring: Keyring, hasSealed: () => boolean): Promise<CryptoKey> {
  let secret = await keyring.read();
  if (secret === null) {
    if (hasSealed()) throw new Error('The keyring does not show the key of what is sealed here');
    await keyring.keep(crypto.getRandomValues(new Uint8Array(KEY_LENGTH)));
    // Another process may be storing a key at the same moment. The pause lets it finish, so that
    // both then read the same key.
    await wait(OTHER_WRITER_MS);
    secret = await keyring.read();
  }
  if (secret?.length !== KEY_LENGTH) throw new Error('The keyring holds no usable key');
  const key = await crypto.subtle.importKey('raw', secret, 'AES-GCM', false, [
    'encrypt',
    'decrypt',
  ]);
  secret.fill(0);
  return key;
}
