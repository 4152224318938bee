/** The first bytes, read as Latin-1, of everything that `KeyringKeyStore` has sealed. */
export const KEYRING_SEAL_TAG = 'ring1';

/** Seals texts under a key that the operating system keeps for the current user. */
export interface KeyStore {
  isAvailable(): Promise<boolean>;
  /** Missing if the system can only answer asynchronously. */
  isAvailableNow?(): boolean;
  /**
   * The keyring in use on Linux, such as "gnome_libsecret", or "basic_text" until a key could be
   * read from one.
   */
  readonly linuxBackend: string;
  seal(text: string): Promise<Uint8Array>;
  open(sealed: Uint8Array): Promise<OpenedSecret>;
}

export interface OpenedSecret {
  readonly text: string;
  /** Whether the system wants the text sealed again under its current key. */
  readonly shouldReEncrypt: boolean;
}
