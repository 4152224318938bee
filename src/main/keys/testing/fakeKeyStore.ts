import { KEYRING_SEAL_TAG, type KeyStore, type OpenedSecret } from '#platform/keyStore.ts';

/** A key store in memory. A test can change its answers or replace its functions. */
export class FakeKeyStore implements KeyStore {
  linuxBackend = 'gnome_libsecret';
  sealTag = KEYRING_SEAL_TAG;
  /** When this changes, the store wants all that was sealed before to be sealed again. */
  keyVersion = 1;
  isAvailable = async (): Promise<boolean> => true;
  isAvailableNow?: () => boolean;

  seal = async (text: string): Promise<Uint8Array> =>
    Buffer.from(`${this.sealTag}${this.keyVersion}${Buffer.from(text).toString('hex')}`, 'latin1');

  open = async (sealed: Uint8Array): Promise<OpenedSecret> => {
    const [, version, hex] =
      /^\w{5}(\d)((?:[0-9a-f]{2})*)$/.exec(Buffer.from(sealed).toString()) ?? [];
    if (hex === undefined) throw new Error('Not sealed here');
    return {
      text: Buffer.from(hex, 'hex').toString(),
      shouldReEncrypt: Number(version) !== this.keyVersion,
    };
  };
}
