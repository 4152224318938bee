import type { KeyStore } from '#platform/keyStore.ts';
import {
  createAsyncEncryptionAvailability,
  type RecordedOutcome,
} from './encryptionAvailability.ts';
import { isApprovedLinuxKeyring } from './linuxKeyrings.ts';
import { probeOsKeyStore } from './osKeyProbe.ts';

/**
 * Tells whether the key store can protect secrets. Code that seals a secret has to ask here first.
 */
export interface OsKeyProtection {
  /**
   * Sets the function that receives the outcome of the first probe, and each later outcome that
   * differs from the one before.
   */
  reportOsKeyProtection(report: (probe: KeyProtectionProbe) => void): void;
  /**
   * Returns whether secrets can be protected. May probe the key store first, and a locked keyring
   * then asks the user for its password.
   */
  ensureOsKeyProtection(): Promise<boolean>;
  /** Resolves once the key store has answered, however long the user takes to type a password. */
  whenKeyStoreAnswers(): Promise<void>;
  /** Rejects if `ensureOsKeyProtection` returns false. */
  requireOsKeyProtection(): Promise<void>;
}

export interface KeyProtectionProbe extends RecordedOutcome {
  /** Whether secrets can be protected. On Linux, the keyring must be approved as well. */
  readonly available: boolean;
  /** The keyring in use, on Linux. */
  readonly backend?: string;
}

export function createOsKeyProtection(
  keyStore: KeyStore,
  platform: NodeJS.Platform,
  env: NodeJS.ProcessEnv = process.env,
): OsKeyProtection {
  const isApproved = (backend: string) => isApprovedLinuxKeyring(backend, env);
  const probe = () => probeOsKeyStore(keyStore, platform, isApproved);
  const availability = createAsyncEncryptionAvailability({ onRecorded: reportRecorded });
  let report: (probe: KeyProtectionProbe) => void = () => {};
  let lastOutcome: RecordedOutcome['outcome'] | null = null;

  async function ensureOsKeyProtection(): Promise<boolean> {
    await availability.ensure(probe);
    return gateAnswer();
  }

  function gateAnswer(): boolean {
    return availability.current() && (platform !== 'linux' || isApproved(keyStore.linuxBackend));
  }

  function reportRecorded({ phase, outcome }: RecordedOutcome): void {
    if (phase !== 'startup' && outcome === lastOutcome) return;
    lastOutcome = outcome;
    const backend = platform === 'linux' ? { backend: keyStore.linuxBackend } : {};
    report({ phase, outcome, available: gateAnswer(), ...backend });
  }

  return {
    reportOsKeyProtection(reportTo) {
      report = reportTo;
    },
    ensureOsKeyProtection,
    async whenKeyStoreAnswers() {
      await ensureOsKeyProtection();
      await availability.whenAnswered();
    },
    async requireOsKeyProtection() {
      if (await ensureOsKeyProtection()) return;
      throw new Error('The key store of the operating system cannot protect secrets now.');
    },
  };
}
