/** Which records of a library still open, each judged by itself. */
export interface LibraryIntegrityReport {
  readonly clients: readonly { readonly id: string; readonly ok: boolean }[];
  readonly plans: readonly DocumentIntegrity[];
  readonly baselines: readonly DocumentIntegrity[];
  readonly recordGovernanceSettingsPresent: boolean;
  /** How many rows the last upgrade could not take along. */
  readonly migrationSkippedRows: number;
}

interface DocumentIntegrity {
  readonly id: string;
  readonly metaOk: boolean;
  readonly docOk: boolean;
}
