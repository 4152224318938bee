/** Which records of a library can still be read. Kinds that are not listed here are not checked. */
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
  /** How many rows have a cell that the last upgrade of the database could not decrypt. */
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

/** Parts that a record does not have count as readable. */
export interface PlanRecordIntegrity {
  readonly id: string;
  readonly bodyOk: boolean;
  readonly lifecycleOk: boolean;
  readonly tombstoneOk: boolean;
}
