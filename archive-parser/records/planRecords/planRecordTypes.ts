import * as z from 'zod';
import { MAX_PLAN_RECORD_PROJECTED_COMPONENTS } from '#report-model/recordComponents.ts';
import { isAccountUuid } from '../firm/advisorIdentity.ts';
import { isScenarioSnapshotHash } from '../recordKinds.ts';
import {
  MAX_PLAN_RECORD_ADVISORS,
  MAX_PLAN_RECORD_CHANGED_PATHS,
  MAX_PLAN_RECORD_HISTORY,
  MAX_PLAN_RECORD_PATH_CHARS,
  MAX_PLAN_RECORD_RATIONALE_CHARS,
  MAX_PLAN_RECORD_REPAIRS,
  MAX_PLAN_RECORD_STATEMENTS,
} from '../recordLimits.ts';
import {
  PLAN_RECORD_FORMAT_VERSION,
  PLAN_RECORD_STATUSES,
  validPersistedNote,
} from './planRecordChecks.ts';
import {
  advisor,
  instant,
  jsonText,
  type Kept,
  note,
  noteOrNone,
  recordId,
  revision,
  sha256,
  shortNote,
  version,
  year,
} from './planRecordFields.ts';

// The schemas of plan records. Each returns only the members that it names, and digests cover only
// those. A new member of the payload must be optional, otherwise all earlier records become
// unreadable. Earlier versions of the program cannot read records that have it, because they would
// compute another digest.

/** The versions of the programs and of the law data that computed the figures of a record. */
const versions = z.object({
  engineVersion: version,
  plannerUiVersion: version,
  appVersion: version,
  lawPack: z.object({
    federalPackYear: year,
    statePackYear: year,
    dataAsOf: shortNote,
    dataBasis: note,
  }),
});

const source = z.discriminatedUnion('kind', [
  z.object({ kind: z.literal('plan'), planId: recordId }),
  z.object({ kind: z.literal('baseline'), baselineId: recordId, sourcePlanId: recordId }),
]);

const planEvidence = z.object({
  /** The plan's text, byte for byte as the library had it. */
  json: jsonText,
  documentSha256: sha256,
  schemaVersion: z.number(),
  scenarioSnapshotHash: z.custom<string>(isScenarioSnapshotHash),
  canonicalInputJson: jsonText,
  inputSha256: sha256,
});

const scenarioDiff = z.discriminatedUnion('basis', [
  z.object({
    basis: z.literal('initial'),
    predecessorRecordId: z.null(),
    patchJson: z.null(),
    patchSha256: z.null(),
    changedPaths: z.array(z.never()),
  }),
  z.object({
    basis: z.literal('predecessor'),
    predecessorRecordId: recordId,
    fromPlanDocumentSha256: sha256,
    toPlanDocumentSha256: sha256,
    patchJson: jsonText,
    patchSha256: sha256,
    changedPaths: z
      .array(z.string().min(1).max(MAX_PLAN_RECORD_PATH_CHARS))
      .max(MAX_PLAN_RECORD_CHANGED_PATHS),
    predecessorLoadRepairs: z.array(note).max(MAX_PLAN_RECORD_REPAIRS),
  }),
]);

/** A part of the law whose figures were not published for all years of the report. */
const projectedComponent = z
  .strictObject({
    key: shortNote,
    label: note,
    firstProjectedYear: year,
    projectedFromYear: year,
  })
  .refine(({ firstProjectedYear, projectedFromYear }) => projectedFromYear < firstProjectedYear);

const results = z
  .object({
    kind: z.literal('corvanta.report-model'),
    version: z.int().min(1),
    json: jsonText,
    sha256,
    startYear: year,
    endYear: year,
    /** Absent if nobody recorded them. An empty list means that there were none. */
    projectedComponents: z.exactOptional(
      z
        .array(projectedComponent)
        .max(MAX_PLAN_RECORD_PROJECTED_COMPONENTS)
        .refine(
          (components) => new Set(components.map(({ key }) => key)).size === components.length,
        ),
    ),
  })
  .refine(
    ({ startYear, endYear, projectedComponents = [] }) =>
      startYear <= endYear &&
      projectedComponents.every(
        ({ firstProjectedYear }) =>
          startYear <= firstProjectedYear && firstProjectedYear <= endYear,
      ),
  );

/**
 * The active advisers in the firm's directory when the record was captured. If there were at least
 * two, somebody other than its author has to approve it.
 */
const capturePolicy = z
  .object({
    activeAdvisorAccountIds: z.array(z.custom<string>(isAccountUuid)).max(MAX_PLAN_RECORD_ADVISORS),
    activeNamedAdvisorCount: z.int(),
    advisorDirectorySha256: sha256,
  })
  .refine(
    ({ activeAdvisorAccountIds: ids, activeNamedAdvisorCount }) =>
      ids.length === activeNamedAdvisorCount && new Set(ids).size === ids.length,
  );

const payload = z
  .object({
    recordId,
    clientId: recordId,
    sourcePlanId: recordId,
    source,
    predecessor: z.object({ recordId, payloadSha256: sha256 }).nullable(),
    plan: planEvidence,
    scenarioDiff,
    results,
    versions,
    disclosure: z.object({
      version: sha256,
      statements: z.array(note).max(MAX_PLAN_RECORD_STATEMENTS),
      firmFooterNote: noteOrNone.nullable(),
    }),
    rationale: z.custom<string>((value) =>
      validPersistedNote(value, MAX_PLAN_RECORD_RATIONALE_CHARS),
    ),
    advisor,
    capturePolicy,
    capturedAtIso: instant,
  })
  .refine(({ sourcePlanId, source, predecessor, scenarioDiff }) => {
    const sourceId = source.kind === 'plan' ? source.planId : source.sourcePlanId;
    const predecessorId = predecessor?.recordId ?? null;
    return sourceId === sourcePlanId && scenarioDiff.predecessorRecordId === predecessorId;
  });

export const planRecordBodySchema = z.object({
  formatVersion: z.literal(PLAN_RECORD_FORMAT_VERSION),
  payload,
  payloadSha256: sha256,
});

const step = { actor: advisor, atIso: instant };

const historyEntry = z.discriminatedUnion('kind', [
  z.object({ kind: z.literal('created'), ...step }),
  z.object({ kind: z.literal('submitted'), ...step }),
  z.object({ kind: z.literal('withdrawn'), ...step }),
  z.object({ kind: z.literal('approved'), ...step, attestedSelfApproval: z.boolean() }),
  z.object({ kind: z.literal('superseded'), ...step, supersededByRecordId: recordId }),
  z.object({ kind: z.literal('superseded-by-competitor'), ...step, winningRecordId: recordId }),
  z.object({ kind: z.literal('fork-quarantined'), ...step, competingApprovedRecordId: recordId }),
  z.object({
    kind: z.literal('fork-resolved'),
    ...step,
    resolution: z.enum(['supersede', 'keep-quarantined']),
    competingApprovedRecordId: recordId,
  }),
]);

const approval = z.object({
  approvedBy: advisor,
  approvedAtIso: instant,
  approvalNote: noteOrNone,
  attestedSelfApproval: z.boolean(),
  policy: z.object({
    mode: z.enum(['distinct-approver-required', 'sole-advisor-self-attested']),
    activeNamedAdvisorCount: z.int().min(0).max(MAX_PLAN_RECORD_ADVISORS),
    advisorDirectorySha256: sha256,
  }),
});

export const planRecordLifecycleSchema = z.object({
  formatVersion: z.literal(PLAN_RECORD_FORMAT_VERSION),
  recordId,
  payloadSha256: sha256,
  status: z.enum(PLAN_RECORD_STATUSES),
  revision,
  trust: z.enum(['captured', 'imported-unverified']),
  submitted: z.object({ by: advisor, atIso: instant }).nullable(),
  approval: approval.nullable(),
  supersession: z
    .object({ supersededByRecordId: recordId, supersededAtIso: instant, actor: advisor })
    .nullable(),
  history: z
    .array(historyEntry)
    .max(MAX_PLAN_RECORD_HISTORY)
    .refine(([first]) => first?.kind === 'created'),
});

const remains = {
  formatVersion: z.literal(PLAN_RECORD_FORMAT_VERSION),
  recordId,
  clientId: recordId,
  sourcePlanId: recordId,
  predecessorRecordId: recordId.nullable(),
  payloadSha256: sha256,
  planDocumentSha256: sha256,
  reportModelSha256: sha256,
  disclosureVersion: sha256,
  versions,
  capturedAtIso: instant,
  purgedAtIso: instant,
  retentionSettingsRevision: revision,
};

export const planRecordTombstoneSchema = z.discriminatedUnion('terminal', [
  z.object({
    ...remains,
    terminal: z.literal('superseded'),
    approvedAtIso: instant,
    successorRecordId: recordId,
    supersededAtIso: instant,
  }),
  z.object({
    ...remains,
    terminal: z.literal('withdrawn'),
    withdrawnBy: advisor,
    withdrawnAtIso: instant,
  }),
  z.object({
    ...remains,
    terminal: z.literal('superseded-by-competitor'),
    winningRecordId: recordId,
    transitionAtIso: instant,
  }),
]);

/** A client's plan and its results as an adviser captured them. It never changes. */
export type PlanRecordBody = Kept<z.output<typeof planRecordBodySchema>>;
export type PlanRecordPayload = PlanRecordBody['payload'];
export type PlanRecordVersions = PlanRecordPayload['versions'];

/** The status of a record, and what has happened to it since it was captured. */
export type PlanRecordLifecycle = Kept<z.output<typeof planRecordLifecycleSchema>>;
export type PlanRecordHistoryEntry = PlanRecordLifecycle['history'][number];

/** Replaces the body of a record when the body is removed. */
export type PlanRecordTombstone = Kept<z.output<typeof planRecordTombstoneSchema>>;

interface RecordRow {
  readonly id: string;
  readonly clientId: string;
  readonly sourcePlanId: string;
  /** Null if the record is not based on an earlier one. */
  readonly predecessorRecordId: string | null;
  readonly createdAtIso: string;
  readonly updatedAtIso: string;
}

export interface LivePlanRecord<Body = PlanRecordBody> extends RecordRow {
  readonly kind: 'live';
  readonly body: Body;
  readonly lifecycle: PlanRecordLifecycle;
}

export interface PurgedPlanRecord extends RecordRow {
  readonly kind: 'purged';
  readonly tombstone: PlanRecordTombstone;
  readonly lifecycle: PlanRecordLifecycle;
}

export interface UnreadablePlanRecord extends RecordRow {
  readonly kind: 'corrupted';
}

/** A whole record, in the form that the library and backups use. */
export type StoredPlanRecord = LivePlanRecord | PurgedPlanRecord;

/** A record in a list, without its four long texts: plan, input, patch and report. */
export type ListedPlanRecord =
  LivePlanRecord<PlanRecordOutline> | PurgedPlanRecord | UnreadablePlanRecord;

export interface PlanRecordOutline extends Omit<PlanRecordBody, 'payload'> {
  readonly payload: Omit<PlanRecordPayload, 'plan' | 'scenarioDiff' | 'results'> & {
    readonly plan: Omit<PlanRecordPayload['plan'], 'json' | 'canonicalInputJson'>;
    readonly scenarioDiff: WithoutPatch<PlanRecordPayload['scenarioDiff']>;
    readonly results: Omit<PlanRecordPayload['results'], 'json'>;
  };
}

type WithoutPatch<Diff> = Diff extends unknown ? Omit<Diff, 'patchJson'> : never;

/** How many records of a backup were imported, and how many were not and why. */
export interface PlanRecordImportCounts {
  /** Includes the records that were set aside. */
  readonly inserted: number;
  readonly duplicates: number;
  /**
   * Records that have, or had, the content of a local one, but differ from it in another way, such
   * as the lifecycle. The local records stay.
   */
  readonly lifecycleDivergent: number;
  readonly conflicts: number;
  readonly invalid: number;
  /**
   * Approved records that were set aside until an adviser decides, because the plan has another
   * approved record, or an unreadable one.
   */
  readonly quarantined: number;
  /** How many of the `quarantined` records were set aside because of an unreadable one. */
  readonly corruptHeads: number;
}
