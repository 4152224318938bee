/** Which records of a library still open, each judged by itself. */
export interface LibraryIntegrityReport {
  readonly clients: readonly { readonly id: string; readonly ok: boolean }[];
  readonly plans: readonly DocumentIntegrity[];
  readonly baselines: readonly DocumentIntegrity[];
  readonly decisions: readonly BodyIntegrity[];
  readonly taxChecklists: readonly BodyIntegrity[];
  readonly cpaMemos: readonly BodyIntegrity[];
  readonly rolloverReviews: readonly BodyIntegrity[];
  readonly planRecords: readonly PlanRecordIntegrity[];
  readonly recordGovernanceSettingsPresent: boolean;
  /** How many rows the last upgrade could not take along. */
  readonly migrationSkippedRows: number;
}

interface DocumentIntegrity {
  readonly id: string;
  readonly metaOk: boolean;
  readonly docOk: boolean;
}

interface BodyIntegrity {
  readonly id: string;
  readonly bodyOk: boolean;
}

/** A cell that a record does not have counts as sound. */
export interface PlanRecordIntegrity {
  readonly id: string;
  readonly bodyOk: boolean;
  readonly lifecycleOk: boolean;
  readonly tombstoneOk: boolean;
}
