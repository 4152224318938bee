import { KEYRING_SEAL_TAG, type KeyStore } from '#platform/keyStore.ts';

/**
 * Whether the key store is available. A text tells why a key store is refused although it claims to
 * be available.
 */
export type ProbeAnswer = boolean | 'sync-unavailable' | CanaryFailure;
type CanaryFailure = 'obfuscation-key' | 'canary-failed';

const OS_KEY_CANARY_PLAINTEXT = 'A text that is sealed and opened to try the key store';
/**
 * The first bytes of what a key store seals with a key that is built into it. Everybody can know
 * such a key, so it protects nothing.
 */
export const OS_CRYPT_LINUX_OBFUSCATION_TAG = 'fixed';

/**
 * Asks the key store whether it is available. On Linux, an approved keyring also has to seal and
 * open a test text.
 */
export async function probeOsKeyStore(
  keyStore: KeyStore,
  platform: NodeJS.Platform,
  isApprovedBackend: (backend: string) => boolean,
): Promise<ProbeAnswer> {
  if (!(await keyStore.isAvailable())) return false;
  // Nothing is ever sealed with a keyring that is not approved, so it is not tried either.
  if (platform !== 'linux' || !isApprovedBackend(keyStore.linuxBackend)) return true;
  const canary = await verifyLinuxKeyringCanary(keyStore);
  if (canary !== true) return canary;
  return keyStore.isAvailableNow?.() === false ? 'sync-unavailable' : true;
}

export async function verifyLinuxKeyringCanary(
  keyStore: Pick<KeyStore, 'seal' | 'open'>,
): Promise<true | CanaryFailure> {
  try {
    const sealed = await keyStore.seal(OS_KEY_CANARY_PLAINTEXT);
    const tag = Buffer.from(sealed.subarray(0, KEYRING_SEAL_TAG.length)).toString('latin1');
    if (tag === OS_CRYPT_LINUX_OBFUSCATION_TAG) return 'obfuscation-key';
    if (tag !== KEYRING_SEAL_TAG) return 'canary-failed';
    const { text } = await keyStore.open(sealed);
    return text === OS_KEY_CANARY_PLAINTEXT || 'canary-failed';
  } catch {
    return 'canary-failed';
  }
}
