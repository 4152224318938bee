/*
 * Turns a stored plan or baseline into a draft record whose content is covered by digests. The
 * source is resolved first, because the client and plan it yields are needed to check the
 * predecessor. Footer, recommendations, projection, report and scenario diff follow, and a refusal
 * at one of these steps ends the capture before anything is written. Governance settings and the
 * record are then written in one transaction. The payload is hashed once it is complete, and the
 * first lifecycle carries that same digest.
 */
import { type Answer, answer, refuse } from '#archive-parser/records/answers.ts';
import type { AdvisorIdentity } from '#archive-parser/records/firm/advisorIdentity.ts';
import type { PacketRecommendation } from '#archive-parser/records/firm/packetConfigRules.ts';
import {
  PLAN_RECORD_FORMAT_VERSION,
  validPersistedNote,
} from '#archive-parser/records/planRecords/planRecordChecks.ts';
import { planRecordPayloadSha256 } from '#archive-parser/records/planRecords/planRecordParsers.ts';
import type {
  PlanRecordLifecycle,
  PlanRecordPayload,
  PlanRecordVersions,
  StoredPlanRecord,
} from '#archive-parser/records/planRecords/planRecordTypes.ts';
import { capturePolicyFromSettings } from '#archive-parser/records/planRecords/recordGovernanceRules.ts';
import { parseBaselinePlan } from '#archive-parser/records/plans/baselineRules.ts';
import { jsonDigest, sha256Prefixed } from '#archive-parser/records/recordDigests.ts';
import { parseRawPlanDocFields } from '#archive-parser/records/recordKinds.ts';
import { MAX_PLAN_RECORD_NOTE_CHARS } from '#archive-parser/records/recordLimits.ts';
import { canonicalScenarioJson } from '#engine/foundation/canonicalJson.ts';
import type { Plan } from '#engine/model/plan.ts';
import { projectionStartYear } from '#engine/projection/projectionStartYear.ts';
import { projectPlan } from '#engine/projection/projectPlan.ts';
import { parsedPlanSnapshotHash } from '#engine/scenarios/planSnapshotHash.ts';
import { projectedComponentsForRecord } from '#report-model/recordComponents.ts';
import { buildReportModel, serializeReportModel } from '#report-model/reportModel.ts';
import type { ReportModel } from '#report-model/reportModelTypes.ts';
import type { LibraryStore } from '../library/libraryStore.ts';
import { orNull } from '../sealedDatabase/corruptRecord.ts';
import { buildScenarioDiff } from './recordScenarioDiff.ts';

export interface PlanRecordCapture {
  /**
   * The kind decides which id is looked up. A baseline brings its own client and plan, while a
   * plan's client is looked up separately.
   */
  readonly source:
    | { readonly kind: 'plan'; readonly planId: string }
    | { readonly kind: 'baseline'; readonly baselineId: string };
  /** The approved record on which this one is based, or null. */
  readonly predecessorRecordId: string | null;
  /**
   * Goes into the payload as given, so the payload digest covers it.
   */
  readonly rationale: string;
}

/**
 * Stores a plan with its results as a draft record. The plan is read from the library and its
 * results are calculated here. Neither is taken from the caller.
 */
export function createPlanRecordDraft(
  store: LibraryStore,
  actor: AdvisorIdentity,
  { source, predecessorRecordId, rationale }: PlanRecordCapture,
  versions: PlanRecordVersions,
): Answer<StoredPlanRecord> {
  const resolved = resolveSource(store, source);
  if (!resolved.ok) return resolved;
  // The text is split off so that spreading `place` into the payload adds just the client, the
  // plan and the source. The text itself is stored under `plan`.
  const { json, ...place } = resolved.value;
  const plan = parseBaselinePlan(json)?.plan;
  if (!plan) return refuse('invalid_input');
  const predecessor = resolvePredecessor(store, predecessorRecordId, place);
  if (!predecessor.ok) return predecessor;
  const footer = loadFirmFooter(store);
  if (!footer.ok) return footer;
  const recommendations = loadPacketRecommendations(store, place.sourcePlanId);
  if (!recommendations.ok) return recommendations;

  // One moment serves the projection's start year, the report's date and the capture time.
  // Separate clock readings could fall on either side of a new year and disagree.
  const now = store.now();
  const capturedAtIso = now.toISOString();
  const model = reportOf(plan, now, recommendations.value, versions);
  const results = model && frozenResults(model);
  const evidence = planEvidence(json, plan);
  const { documentSha256 } = evidence;
  // A first record has no predecessor, and the diff is then built against null.
  const scenarioDiff = buildScenarioDiff(predecessor.value?.payload ?? null, {
    plan,
    documentSha256,
    capturedAtIso,
  });
  // Results are also null if the report failed, so past this point the model exists and its
  // disclosures can be read.
  if (!results || !scenarioDiff) return refuse('invalid_input');

  // One transaction, so that a failed capture leaves no settings behind.
  return store.transact(() => {
    const settings = store.getOrSeedRecordGovernanceSettings(actor);
    if (!settings.ok) return settings;
    // The predecessor is stored with its digest as well as its id, which ties this record to the
    // exact content it was based on.
    const payload: PlanRecordPayload = {
      recordId: store.newId(),
      ...place,
      predecessor: predecessor.value && {
        recordId: predecessor.value.payload.recordId,
        payloadSha256: predecessor.value.payloadSha256,
      },
      plan: evidence,
      scenarioDiff,
      results,
      versions,
      disclosure: frozenDisclosure(model, footer.value),
      rationale,
      advisor: actor,
      capturePolicy: capturePolicyFromSettings(settings.value),
      capturedAtIso,
    };
    // Must come after the last change to the payload. A field altered later would no longer match
    // the digest in the body and in the lifecycle.
    const payloadSha256 = planRecordPayloadSha256(payload);
    return store.insertPlanRecord(
      { formatVersion: PLAN_RECORD_FORMAT_VERSION, payload, payloadSha256 },
      draftLifecycle(payload, payloadSha256),
    );
  });
}

type Place = Pick<PlanRecordPayload, 'clientId' | 'sourcePlanId' | 'source'>;

function resolveSource(
  store: LibraryStore,
  source: PlanRecordCapture['source'],
): Answer<Place & { readonly json: string }> {
  // A baseline source also gets the plan's id: baseline 'b1' of plan 'p1' is stored with both 'b1'
  // and 'p1'.
  if (source.kind === 'baseline') {
    const baseline = store.loadBaseline(source.baselineId);
    if (!baseline.ok) return baseline;
    const { clientId, sourcePlanId, json } = baseline.value;
    return answer({ clientId, sourcePlanId, source: { ...source, sourcePlanId }, json });
  }
  const { planId } = source;
  const clientId = store.getPlanClientId(planId);
  if (clientId === undefined) return refuse('not_found');
  const text = store.loadPlan(planId);
  return text.ok ? answer({ clientId, sourcePlanId: planId, source, json: text.value }) : text;
}

/**
 * Having no predecessor is a valid answer, not a refusal. Otherwise the record must still have its
 * content, belong to the same client and plan, and be approved. The body is returned because the
 * caller needs both payload and digest. The predecessor can change while the draft waits, so
 * `approvePlanRecord` checks it again.
 */
function resolvePredecessor(
  store: LibraryStore,
  recordId: string | null,
  { clientId, sourcePlanId }: Place,
) {
  if (recordId === null) return answer(null);
  const record = store.loadPlanRecord(recordId);
  if (!record.ok) return record;
  if (record.value.kind === 'purged') return refuse('invalid_state');
  const { body, lifecycle } = record.value;
  const isOfPlan = body.payload.clientId === clientId && body.payload.sourcePlanId === sourcePlanId;
  if (!isOfPlan) return refuse('invalid_input');
  return lifecycle.status === 'approved' ? answer(body) : refuse('invalid_state');
}

/** The value is null if the firm has no footer note. */
function loadFirmFooter(store: LibraryStore): Answer<string | null> {
  // The inner `answer` keeps two cases apart: a firm without a profile gives an answer with no
  // value, while null from `orNull` means that the profile could not be read.
  const profile = orNull(() => answer(store.getFirmProfile()));
  if (!profile) return refuse('corrupted');
  // A footer of nothing but spaces is trimmed to nothing and counts as no footer.
  const footer = profile.value?.footerNote?.trim() || null;
  const isNote = footer === null || validPersistedNote(footer, MAX_PLAN_RECORD_NOTE_CHARS);
  return isNote ? answer(footer) : refuse('invalid_input');
}

function loadPacketRecommendations(
  store: LibraryStore,
  planId: string,
): Answer<readonly PacketRecommendation[]> {
  // Wrapped as in `loadFirmFooter`: a plan without a packet has no recommendations, but an
  // unreadable packet refuses the capture instead of passing for an empty one.
  const packet = orNull(() => answer(store.getPacketConfig(planId)));
  return packet ? answer(packet.value?.recommendations ?? []) : refuse('corrupted');
}

/** Null if the projection or the report fails. */
function reportOf(
  plan: Plan,
  now: Date,
  advisorRecommendations: readonly PacketRecommendation[],
  { engineVersion, appVersion }: PlanRecordVersions,
): ReportModel | null {
  try {
    // The projection is spread first, so the fields named below win if it has any of the same
    // name.
    return buildReportModel({
      ...projectPlan(plan, { startYear: projectionStartYear(plan, now) }),
      plan,
      generatedAtIso: now.toISOString(),
      advisorRecommendations,
      build: { engineVersion, hostVersion: appVersion },
    });
  } catch {
    return null;
  }
}

/**
 * The digest is taken from the very text that is stored, so that text must not be formatted anew
 * afterwards. Null if no projected components can be given for these years.
 */
function frozenResults(model: ReportModel): PlanRecordPayload['results'] | null {
  const { kind, version, startYear, endYear } = model;
  const projectedComponents = projectedComponentsForRecord(startYear, endYear);
  const json = serializeReportModel(model);
  return (
    projectedComponents && {
      kind,
      version,
      json,
      sha256: sha256Prefixed(json),
      startYear,
      endYear,
      projectedComponents,
    }
  );
}

/**
 * Keeps two digests for two questions. `documentSha256` covers the text exactly as it was stored,
 * `inputSha256` the canonical form of the parsed plan. If only the spacing between JSON tokens
 * differs, the first changes and the second does not.
 */
function planEvidence(json: string, plan: Plan): PlanRecordPayload['plan'] {
  const canonicalInputJson = canonicalScenarioJson(plan);
  return {
    json,
    documentSha256: sha256Prefixed(json),
    schemaVersion: parseRawPlanDocFields(json)?.schemaVersion ?? plan.schemaVersion,
    scenarioSnapshotHash: parsedPlanSnapshotHash(plan),
    canonicalInputJson,
    inputSha256: sha256Prefixed(canonicalInputJson),
  };
}

/**
 * The report's disclosures and the firm's footer note. `version` is a digest of both and of the
 * report's version.
 */
function frozenDisclosure(
  { kind, version, blocks }: ReportModel,
  firmFooterNote: string | null,
): PlanRecordPayload['disclosure'] {
  const { statements } = blocks.disclosures;
  // A missing footer enters the digest as null, so adding one later gives another version even if
  // the statements stay the same.
  const said = { kind, version, statements, firmFooterNote };
  return { version: jsonDigest(said), statements, firmFooterNote };
}

/**
 * Actor and time come from the payload, so the 'created' entry cannot disagree with it. Counting
 * starts at revision 1, and later steps must name the revision they expect to change.
 */
function draftLifecycle(
  { recordId, advisor: actor, capturedAtIso: atIso }: PlanRecordPayload,
  payloadSha256: string,
): PlanRecordLifecycle {
  return {
    formatVersion: PLAN_RECORD_FORMAT_VERSION,
    recordId,
    payloadSha256,
    status: 'draft',
    revision: 1,
    trust: 'captured',
    submitted: null,
    approval: null,
    supersession: null,
    history: [{ kind: 'created', actor, atIso }],
  };
}
