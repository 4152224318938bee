/*
 * Builds a live plan record for tests of screens, without a library behind it. `shownRecord`
 * varies the id, the status and the revision; everything else is fixed, so tests can rely on the
 * same adviser, time and versions.
 */
import type { AdvisorIdentity } from '#archive-parser/records/firm/advisorIdentity.ts';
import type { PlanRecordStatus } from '#archive-parser/records/planRecords/planRecordChecks.ts';
import type { LivePlanRecord } from '#archive-parser/records/planRecords/planRecordTypes.ts';

/**
 * She is the maker, the actor in the history and the one account in the capture policy.
 */
export const ANN: AdvisorIdentity = {
  accountId: '5b6f1c52-8a0e-4c7e-9d51-0f4a4de3c001',
  displayName: 'Ann Lee',
  email: 'ann@firm.test',
};

const AT = '2026-01-05T10:00:00.000Z';
/**
 * The federal and the state year differ, so a text that swaps them can be noticed.
 */
const VERSIONS = {
  engineVersion: '0.6.0',
  plannerUiVersion: '0.10.0',
  appVersion: '0.10.0',
  lawPack: { federalPackYear: 2026, statePackYear: 2025, dataAsOf: 'June', dataBasis: 'Law' },
};

/** A record made by Ann, as screens receive it. Its digests are not real ones. */
export function shownRecord(id: string, status: PlanRecordStatus, revision = 2): LivePlanRecord {
  const step = { actor: ANN, atIso: AT };
  // The fields agree with one another: there is no predecessor, the diff is 'initial', and the
  // policy counts one adviser and lists one id. Change them together.
  const payload: LivePlanRecord['body']['payload'] = {
    recordId: id,
    clientId: 'lee',
    sourcePlanId: 'plan',
    source: { kind: 'plan', planId: 'plan' },
    predecessor: null,
    plan: {
      json: '{}',
      documentSha256: '',
      schemaVersion: 7,
      scenarioSnapshotHash: '',
      canonicalInputJson: '{}',
      inputSha256: '',
    },
    scenarioDiff: {
      basis: 'initial',
      predecessorRecordId: null,
      patchJson: null,
      patchSha256: null,
      changedPaths: [],
    },
    results: {
      kind: 'corvanta.report-model',
      version: 1,
      json: '{}',
      sha256: '',
      startYear: 2026,
      endYear: 2060,
    },
    versions: VERSIONS,
    disclosure: { version: 'sha256:', statements: [], firmFooterNote: null },
    rationale: `Why ${id}`,
    advisor: ANN,
    capturePolicy: {
      activeAdvisorAccountIds: [ANN.accountId],
      activeNamedAdvisorCount: 1,
      advisorDirectorySha256: '',
    },
    capturedAtIso: AT,
  };
  // Only `status` and `submitted` follow the requested status. Approval and supersession stay null
  // and the history holds the creation alone, so a test that needs more has to add it to the
  // result.
  return {
    kind: 'live',
    id,
    clientId: 'lee',
    sourcePlanId: 'plan',
    predecessorRecordId: null,
    createdAtIso: AT,
    updatedAtIso: AT,
    body: { formatVersion: 1, payload, payloadSha256: '' },
    lifecycle: {
      formatVersion: 1,
      recordId: id,
      payloadSha256: '',
      status,
      revision,
      trust: 'captured',
      submitted: status === 'draft' ? null : { by: ANN, atIso: AT },
      approval: null,
      supersession: null,
      history: [{ kind: 'created', ...step }],
    },
  };
}
