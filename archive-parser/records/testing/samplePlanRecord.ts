/*
 * Builds plan records and the data that accompanies them for tests. A record body comes first and
 * the rest is derived from it: a successor points back to it by record id and payload digest,
 * while a lifecycle and a tombstone carry the same digest. That digest covers the finished
 * payload, so a test that alters a payload afterwards has to compute it again. One person and one
 * fixed time serve throughout, which keeps the results independent of the clock.
 */
import type { AdvisorIdentity } from '../firm/advisorIdentity.ts';
import type { PlanRecordStatus } from '../planRecords/planRecordChecks.ts';
import { planRecordPayloadSha256 } from '../planRecords/planRecordParsers.ts';
import { planRecordPlace } from '../planRecords/planRecordPlace.ts';
import type {
  PlanRecordBody,
  PlanRecordHistoryEntry,
  PlanRecordLifecycle,
  PlanRecordPayload,
  PlanRecordTombstone,
} from '../planRecords/planRecordTypes.ts';
import { sha256Prefixed } from '../recordDigests.ts';

/**
 * Acts in each role here: advisor of the record, submitter, approver and withdrawer. This is why
 * approvals below are self-attested and the capture policy counts one active advisor.
 */
export const ANN: AdvisorIdentity = {
  accountId: '5b6f1c52-8a0e-4c7e-9d51-0f4a4de3c001',
  displayName: 'Ann Lee',
  email: 'ann@firm.test',
};

/**
 * Capture and all lifecycle steps share this time, so the order of a history shows only in the
 * order of its entries.
 */
const AT = '2026-01-05T10:00:00.000Z';
const DIGEST = sha256Prefixed('');

/** The first record of the plan "plan" of the client "lee", unless told otherwise. */
export function sampleBody(change: Partial<PlanRecordPayload> = {}): PlanRecordBody {
  // Needed before the payload, because the plan's JSON contains it. Records with different ids
  // thus get different plan documents and digests: `second` gives the name "As second had it".
  const recordId = change.recordId ?? 'first';
  const json = `{"name":"As ${recordId} had it"}`;
  // `change` is spread last and replaces whole fields. A changed `plan` or `results` must
  // therefore bring its own digests, since those below are computed from the default JSON.
  // `source` follows a changed `sourcePlanId` unless it is given too.
  const payload: PlanRecordPayload = {
    recordId,
    clientId: 'lee',
    sourcePlanId: 'plan',
    source: { kind: 'plan', planId: change.sourcePlanId ?? 'plan' },
    predecessor: null,
    plan: {
      json,
      documentSha256: sha256Prefixed(json),
      schemaVersion: 7,
      scenarioSnapshotHash: 'fnv1a64:0123456789abcdef',
      canonicalInputJson: '{}',
      inputSha256: sha256Prefixed('{}'),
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
      json: '{"blocks":[]}',
      sha256: sha256Prefixed('{"blocks":[]}'),
      startYear: 2026,
      endYear: 2060,
    },
    versions: {
      engineVersion: '0.6.0',
      plannerUiVersion: '0.10.0',
      appVersion: '0.10.0',
      lawPack: {
        federalPackYear: 2026,
        statePackYear: 2025,
        dataAsOf: 'June 2026',
        dataBasis: 'Enacted law',
      },
    },
    disclosure: { version: DIGEST, statements: ['Not a promise.'], firmFooterNote: null },
    rationale: 'Convert up to the bracket.',
    advisor: ANN,
    capturePolicy: {
      activeAdvisorAccountIds: [ANN.accountId],
      activeNamedAdvisorCount: 1,
      advisorDirectorySha256: DIGEST,
    },
    capturedAtIso: AT,
    ...change,
  };
  // Hashed only now, after the changes are merged, so that the digest covers them.
  return { formatVersion: 1, payload, payloadSha256: planRecordPayloadSha256(payload) };
}

/** A record that follows on `predecessor`. */
export function sampleSuccessor(recordId: string, predecessor: PlanRecordBody): PlanRecordBody {
  // Client and source plan carry over, which keeps both records in the same series. The plan
  // itself does not: the successor gets a document named after its own id, and the old one appears
  // only as the digest that the diff starts from.
  const { clientId, sourcePlanId, plan } = predecessor.payload;
  return sampleBody({
    recordId,
    clientId,
    sourcePlanId,
    predecessor: {
      recordId: predecessor.payload.recordId,
      payloadSha256: predecessor.payloadSha256,
    },
    scenarioDiff: {
      basis: 'predecessor',
      predecessorRecordId: predecessor.payload.recordId,
      fromPlanDocumentSha256: plan.documentSha256,
      toPlanDocumentSha256: DIGEST,
      patchJson: '[]',
      patchSha256: sha256Prefixed('[]'),
      changedPaths: ['expenses.baseAnnual'],
      predecessorLoadRepairs: [],
    },
  });
}

export function sampleLifecycle(
  { payload, payloadSha256 }: PlanRecordBody,
  status: PlanRecordStatus = 'draft',
): PlanRecordLifecycle {
  // A superseded record was approved first, so it keeps its approval.
  const isApproved = status === 'approved' || status === 'superseded';
  const step = { actor: ANN, atIso: AT };
  // The history grows in the order of the steps. A draft has one entry, an approved record three,
  // and a withdrawn one also three: created, submitted, withdrawn.
  const history: PlanRecordHistoryEntry[] = [{ kind: 'created', ...step }];
  if (status !== 'draft') history.push({ kind: 'submitted', ...step });
  if (isApproved) history.push({ kind: 'approved', ...step, attestedSelfApproval: true });
  if (status === 'withdrawn') history.push({ kind: 'withdrawn', ...step });
  // The revision is the number of history entries. Superseding adds none, so a superseded record
  // stays at revision 3, and only `supersession` tells it from an approved one.
  return {
    formatVersion: 1,
    recordId: payload.recordId,
    payloadSha256,
    status,
    revision: history.length,
    trust: 'captured',
    submitted: status === 'draft' ? null : { by: ANN, atIso: AT },
    approval: isApproved
      ? {
          approvedBy: ANN,
          approvedAtIso: AT,
          approvalNote: '',
          attestedSelfApproval: true,
          policy: {
            mode: 'sole-advisor-self-attested',
            activeNamedAdvisorCount: 1,
            advisorDirectorySha256: DIGEST,
          },
        }
      : null,
    supersession:
      status === 'superseded'
        ? { supersededByRecordId: 'next', supersededAtIso: AT, actor: ANN }
        : null,
    history,
  };
}

/** What remains of a withdrawn record. */
export function sampleTombstone(body: PlanRecordBody): PlanRecordTombstone {
  // Of the plan and the results, only the digests are taken over, not their JSON.
  const { plan, results, disclosure, versions, capturedAtIso } = body.payload;
  return {
    formatVersion: 1,
    ...planRecordPlace(body),
    payloadSha256: body.payloadSha256,
    planDocumentSha256: plan.documentSha256,
    reportModelSha256: results.sha256,
    disclosureVersion: disclosure.version,
    versions,
    capturedAtIso,
    purgedAtIso: '2033-01-05T10:00:00.000Z',
    retentionSettingsRevision: 1,
    terminal: 'withdrawn',
    withdrawnBy: ANN,
    withdrawnAtIso: AT,
  };
}
