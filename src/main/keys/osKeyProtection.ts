import type { KeyStore } from '#platform/keyStore.ts';
import {
  createAsyncEncryptionAvailability,
  type RecordedOutcome,
} from './encryptionAvailability.ts';
import { isApprovedLinuxKeyring } from './linuxKeyrings.ts';
import { probeOsKeyStore } from './osKeyProbe.ts';

/** The gate before the key store: whoever seals a secret asks it first. */
export interface OsKeyProtection {
  /** From now on the first outcome is reported, and later ones when they differ. */
  reportOsKeyProtection(report: (probe: KeyProtectionProbe) => void): void;
  /** Probes the key store when it is first called: a locked keyring then asks for its password. */
  ensureOsKeyProtection(): Promise<boolean>;
  /** Resolves with the key store's own answer, which a person may give with a password. */
  whenKeyStoreAnswers(): Promise<void>;
  /** Rejects where `ensureOsKeyProtection` answers no. */
  requireOsKeyProtection(): Promise<void>;
}

export interface KeyProtectionProbe extends RecordedOutcome {
  /** The whole answer of the gate, which also depends on the keyring. */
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
