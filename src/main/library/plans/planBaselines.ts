/*
 * Stores baselines as rows with two sealed cells, the metadata and the plan's text, beside a few
 * plain columns used for lookup and sorting. Locking and importing both end in `insertBaseline`,
 * which writes the columns and the metadata from the same facts. Reading goes through
 * `openBaselineMeta`, and through `openVerifiedBaseline` wherever the text is needed too. Both
 * throw on damage; the public functions turn that into null with `orNull` and answer `corrupted`,
 * or list the row as unreadable. The metadata, once written, is not changed, so the archived flag
 * is kept in its column alone.
 */
import { type Answer, answer, refuse } from '#archive-parser/records/answers.ts';
import {
  validateBaselineBackupEntry,
  verifyBaselineDocument,
} from '#archive-parser/records/plans/baselineDocuments.ts';
import {
  BASELINE_FORMAT_VERSION,
  type BaselineComparison,
  type BaselineFacts,
  type BaselineMeta,
  type BaselineSummary,
  CORRUPTED_BASELINE_NAME,
  CURRENT_BASELINE_LAW_VERSION,
  cleanBaselineName,
  isBaselineMeta,
  type LoadedBaseline,
  parseBaselinePlan,
  type ReadPlan,
  readBaselineFacts,
} from '#archive-parser/records/plans/baselineRules.ts';
import { CORRUPTED_PLAN_NAME, type PlanSummary } from '#archive-parser/records/plans/planRules.ts';
import { readPlanText } from '#archive-parser/records/plans/planText.ts';
import { sha256Prefixed } from '#archive-parser/records/recordDigests.ts';
import { parseRawPlanDocFields } from '#archive-parser/records/recordKinds.ts';
import { isPlainRecord } from '#engine/foundation/jsonValues.ts';
import type { Plan } from '#engine/model/plan.ts';
import { planDifference } from '#engine/scenarios/derivePatch.ts';
import { parsedPlanSnapshotHash } from '#engine/scenarios/planSnapshotHash.ts';
import { boundToItself } from '#engine/scenarios/rebind.ts';
import { ENGINE_VERSION } from '#engine/version.ts';
import { orNull, SealedRecordError } from '../../sealedDatabase/corruptRecord.ts';
import {
  admitRecord,
  type ImportOutcome,
  importCounts,
  importRecords,
} from '../database/importRecords.ts';
import type { StorePort } from '../database/libraryCore.ts';
import type { LibraryRow } from '../database/librarySchema.ts';
import { freshId, hasRow, rowOf } from '../database/recordTable.ts';
import { sealedColumn } from '../database/sealedColumn.ts';
import type { planStore } from './plans.ts';

type BaselineRow = LibraryRow<'plan_baselines'>;
/**
 * A row without its text, so that listing many baselines does not load all their plans. A full
 * `BaselineRow` fits here as well.
 */
type ListedRow = Omit<BaselineRow, 'doc'>;

export interface VerifiedBaseline extends ReadPlan {
  readonly meta: BaselineMeta;
  readonly json: string;
}

/**
 * Baselines: plans preserved as they were at one moment. Only whether a baseline is archived ever
 * changes.
 */
export function baselineStore(port: StorePort, plans: ReturnType<typeof planStore>) {
  const { transact } = port;
  const metas = sealedColumn(port, 'plan_baselines', 'meta', {
    read: (value) => (isBaselineMeta(value) ? value : null),
    unreadable: 'invalid baseline metadata',
  });

  function openBaselineMeta(row: ListedRow): BaselineMeta {
    const meta = metas.open(row);
    // These columns are stored unsealed and could change without the cell. Comparing them with the
    // sealed copy catches, for example, a row moved to another client. `archived` is left out
    // because it may change.
    const isOfRow =
      meta.baselineId === row.id &&
      meta.clientId === row.client_id &&
      meta.sourcePlanId === row.source_plan_id &&
      meta.createdAtIso === row.created_at;
    if (!isOfRow) throw new SealedRecordError('baseline row binding mismatch');
    return meta;
  }

  /**
   * Opens a baseline and compares its metadata with the plan's text: two readable cells do not
   * necessarily belong together.
   */
  function openVerifiedBaseline(row: BaselineRow): VerifiedBaseline {
    const meta = openBaselineMeta(row);
    const json = port.openCiphertext('plan_baselines', row.id, 'doc', row.doc);
    const read = verifyBaselineDocument(meta, json);
    // A string names the check that failed; anything else is the plan as it was read.
    if (typeof read !== 'string') return { meta, json, ...read };
    // The result `hash` gives "baseline document hash mismatch", and `scenario hash` gives
    // "baseline scenario hash mismatch".
    const subject = read === 'scenario hash' ? 'baseline' : 'baseline document';
    throw new SealedRecordError(`${subject} ${read} mismatch`);
  }

  // Writes one row and opens no transaction of its own. The id goes into the metadata as well as
  // the column, since `openBaselineMeta` later requires the two to be equal.
  function insertBaseline(id: string, facts: BaselineFacts, archived: boolean, json: string): void {
    const meta = { formatVersion: BASELINE_FORMAT_VERSION, baselineId: id, ...facts } as const;
    port
      .stmt(
        `INSERT INTO plan_baselines (id, client_id, source_plan_id, meta, doc, archived, created_at)
        VALUES (?, ?, ?, ?, ?, ?, ?)`,
      )
      .run(
        id,
        facts.clientId,
        facts.sourcePlanId,
        metas.seal(id, meta),
        port.sealCiphertext('plan_baselines', id, 'doc', json),
        Number(archived),
        facts.createdAtIso,
      );
  }

  /** Stores the text of a plan as a baseline, inside the caller's transaction. */
  function lockPlanText({ clientId, planId, json, name, actor }: LockedText) {
    // The text is read in two ways. `read` has the plan as the current code understands it, which
    // the scenario hash needs; `raw` has the fields as they stand in the text, so a plan stored
    // with version 5 is recorded as version 5.
    const read = parseBaselinePlan(json);
    const raw = parseRawPlanDocFields(json);
    // The id inside the text has to be that of the plan, or `sourcePlanId` would name a different
    // plan than the stored text does.
    if (!read || raw?.id !== planId) return refuse('invalid_input');
    const facts = readBaselineFacts({
      clientId,
      sourcePlanId: planId,
      createdAtIso: port.now().toISOString(),
      name,
      sourcePlanName: raw.name,
      planSchemaVersion: raw.schemaVersion,
      scenarioSnapshotHash: parsedPlanSnapshotHash(read.plan),
      documentSha256: sha256Prefixed(json),
      engineVersion: ENGINE_VERSION,
      lawVersion: CURRENT_BASELINE_LAW_VERSION,
      actor,
    });
    // The name and the other values are checked together in `readBaselineFacts`, so an unusable
    // name also ends here.
    if (!facts) return refuse('invalid_input');
    const id = freshId(port, (drawn) => !hasRow(port, 'plan_baselines', drawn));
    // A null means that no free id was found. Nothing has been written yet, so the refusal leaves
    // the table as it was.
    if (id === null) return refuse('conflict');
    insertBaseline(id, facts, false, json);
    return answer<BaselineSummary>({ id, ...facts, archived: false });
  }

  function loadBaseline(id: string): Answer<LoadedBaseline, 'not_found' | 'corrupted'> {
    const row = rowOf(port, 'plan_baselines', id);
    if (!row) return refuse('not_found');
    const baseline = orNull(() => openVerifiedBaseline(row));
    if (!baseline) return refuse('corrupted');
    // The summary and the text come from the same verified row, which gives the stored record the
    // form of a backup entry and lets an import compare the two.
    return answer({ ...summaryOf(row, baseline.meta), json: baseline.json });
  }

  function importBaseline(entry: unknown): ImportOutcome {
    const baseline = validateBaselineBackupEntry(entry);
    // The entry has to agree with itself, and its text has to be a plan that can still be read.
    if (!baseline || !readPlanText(baseline.json)) return 'deliberatelySkipped';
    // The client has to be in the library already, so a restore brings clients back before their
    // baselines.
    if (!hasRow(port, 'clients', baseline.clientId)) return 'deliberatelySkipped';
    const { id, archived, json, ...facts } = baseline;
    const stored = loadBaseline(id);
    // The stored record has three cases: the baseline if it could be read, null if a row exists
    // but is damaged, and undefined if the id is unused. Null and undefined must stay apart, since
    // a damaged row still occupies its id.
    return admitRecord({
      store: 'plan-baselines',
      entry: baseline,
      stored: stored.ok ? stored.value : stored.reason === 'corrupted' ? null : undefined,
      insert: () => insertBaseline(id, facts, archived, json),
    });
  }

  return {
    getBaselineRow: (id: string) => rowOf(port, 'plan_baselines', id),
    openBaselineMeta,
    openVerifiedBaseline,
    lockPlanText,
    loadBaseline,
    importBaseline,

    /** Newest first, with archived baselines after all others. */
    listBaselines: (clientId: string | null = null): BaselineSummary[] =>
      port
        .rows<ListedRow>(
          `SELECT id, client_id, source_plan_id, meta, archived, created_at
          FROM plan_baselines INDEXED BY plan_baselines_by_client
          WHERE ?1 IS NULL OR client_id = ?1 ORDER BY archived, created_at DESC, rowid DESC`,
          clientId,
        )
        .map((row) => {
          const meta = orNull(() => openBaselineMeta(row));
          // A damaged baseline stays in the list, marked as corrupted, instead of vanishing
          // without a word.
          return meta ? summaryOf(row, meta) : unreadableBaseline(row);
        }),

    /** Stores the last saved text of a plan as a baseline. */
    lockBaseline(planId: string, name: unknown, actor: string | null) {
      // Refuses a bad name before a transaction is opened or a plan is looked up. The name is
      // passed on as it came, and `readBaselineFacts` reads it again.
      if (cleanBaselineName(name) === null) return refuse('invalid_input');
      return transact(() => {
        const clientId = plans.getPlanClientId(planId);
        // Only undefined means that there is no such plan.
        if (clientId === undefined) return refuse('not_found');
        const text = plans.loadPlan(planId);
        return text.ok ? lockPlanText({ clientId, planId, json: text.value, name, actor }) : text;
      });
    },

    archiveBaseline(id: string, archived: boolean) {
      return transact(() => {
        const row = rowOf(port, 'plan_baselines', id);
        if (!row) return refuse('not_found');
        // Only the metadata is opened, so a baseline whose text is damaged can still be archived.
        const meta = orNull(() => openBaselineMeta(row));
        if (!meta) return refuse('corrupted');
        port.stmt('UPDATE plan_baselines SET archived = ? WHERE id = ?').run(Number(archived), id);
        // `row` was read before the update and still has the old flag, so the new one has to be
        // set over it.
        return answer({ ...summaryOf(row, meta), archived });
      });
    },

    /** Makes a new plan of the same client from a baseline. */
    cloneBaseline(id: string, nameInput?: unknown): Answer<PlanSummary> {
      // Undefined means that no name was given and leads to "Copy of …" below. Null means that a
      // name was given but cannot be used, as with a blank one, and is refused.
      const name = nameInput === undefined ? undefined : cleanBaselineName(nameInput);
      if (name === null) return refuse('invalid_input');
      return transact(() => {
        const row = rowOf(port, 'plan_baselines', id);
        if (!row) return refuse('not_found');
        const baseline = orNull(() => openVerifiedBaseline(row));
        if (!baseline) return refuse('corrupted');
        const planId = freshId(port, (drawn) => !plans.hasPlanId(drawn));
        if (planId === null) return refuse('conflict');
        const at = port.now().toISOString();
        // The copy is made from the plan as it was read, not from the stored text. It gets its own
        // id and times, so that it does not pass for the source plan.
        const copy: Plan = {
          ...baseline.plan,
          id: planId,
          name: name ?? `Copy of ${baseline.plan.name}`,
          origin: 'user',
          createdAtIso: at,
          updatedAtIso: at,
        };
        // The text is made only after the new id is in place. Filing records of the source plan,
        // such as `retirementActionAnnualTaxFacts`, do not reach the copy.
        const json = JSON.stringify(boundToItself(copy));
        // The client comes from the row, which has been checked against the sealed metadata by
        // now.
        return plans.savePlan({ json, clientId: row.client_id });
      });
    },

    compareBaseline(baselineId: string, planId: string): Answer<BaselineComparison> {
      const row = rowOf(port, 'plan_baselines', baselineId);
      // A missing plan has no client id and so cannot equal the row's. A plan of another client
      // gets the same answer as a missing one.
      if (!row || plans.getPlanClientId(planId) !== row.client_id) return refuse('not_found');
      const baseline = orNull(() => openVerifiedBaseline(row));
      if (!baseline) return refuse('corrupted');
      const text = plans.loadPlan(planId);
      if (!text.ok) return text;
      const current = parseBaselinePlan(text.value);
      if (!current) return refuse('invalid_input');
      // Lists what differs between the two plans as scenario inputs. A new name or recorded tax
      // facts give no entry, while a changed household state gives `/household/state`.
      const changes = planDifference(baseline.plan, current.plan);
      const { meta } = baseline;
      // Sameness is told at two levels. The exact one compares hashes of the texts, so even
      // different spacing makes it false; the other asks only whether a scenario would have
      // anything to change. After a mere renaming the first is false and the second true.
      return answer({
        baselineId,
        planId,
        sameExactDocument: sha256Prefixed(text.value) === meta.documentSha256,
        sameScenarioInputs: changes.length === 0,
        // Sorted by the rules of one language, so that every machine returns the same order.
        changedPaths: changes.map(({ path }) => path).sort(new Intl.Collator('en').compare),
        baselineScenarioSnapshotHash: meta.scenarioSnapshotHash,
        planScenarioSnapshotHash: parsedPlanSnapshotHash(current.plan),
        baselineEngineVersion: meta.engineVersion,
        currentEngineVersion: ENGINE_VERSION,
        baselineLawVersion: meta.lawVersion,
        currentLawVersion: CURRENT_BASELINE_LAW_VERSION,
      });
    },

    /** Imports the baselines of a backup, but only those of clients that were restored with it. */
    importBaselines: (entries: readonly unknown[], restoredClientIds: ReadonlySet<string>) =>
      answer(
        importCounts(
          importRecords(port, entries, (entry) =>
            isPlainRecord(entry) && restoredClientIds.has(entry['clientId'] as string)
              ? importBaseline(entry)
              : 'deliberatelySkipped',
          ),
        ),
      ),

    /**
     * Returns the full records for a backup, without unreadable ones. The caller has to compare
     * them with `listBaselines` to notice missing ones.
     */
    exportBaselines: (clientId: string | null = null): LoadedBaseline[] =>
      port
        .rows<{ id: string }>(
          'SELECT id FROM plan_baselines WHERE ?1 IS NULL OR client_id = ?1 ORDER BY rowid',
          clientId,
        )
        .map(({ id }) => loadBaseline(id))
        .flatMap((baseline) => (baseline.ok ? [baseline.value] : [])),
  };
}

/**
 * What `lockPlanText` needs. `name` is unknown because it has not been checked at this point,
 * while the caller has to vouch that `json` is the text of `planId` and that the plan belongs to
 * `clientId`.
 */
interface LockedText {
  readonly clientId: string;
  readonly planId: string;
  readonly json: string;
  readonly name: unknown;
  readonly actor: string | null;
}

/**
 * Drops the format version and renames `baselineId` to `id`. The archived flag comes from the row,
 * because the metadata does not contain it.
 */
function summaryOf(row: ListedRow, meta: BaselineMeta): BaselineSummary {
  const { formatVersion: _, baselineId: id, ...facts } = meta;
  return { id, ...facts, archived: row.archived !== 0 };
}

/**
 * Describes a damaged baseline from its plain columns alone, so it keeps its client and its place
 * in the list. What only the metadata could tell gets fixed values, and `corrupted` marks them as
 * not real.
 */
function unreadableBaseline(row: ListedRow): BaselineSummary {
  return {
    id: row.id,
    clientId: row.client_id,
    sourcePlanId: row.source_plan_id,
    createdAtIso: row.created_at,
    name: CORRUPTED_BASELINE_NAME,
    sourcePlanName: CORRUPTED_PLAN_NAME,
    planSchemaVersion: 0,
    scenarioSnapshotHash: '',
    documentSha256: '',
    engineVersion: 'unknown',
    lawVersion: { federalPackYear: 0, statePackYear: 0, dataAsOf: 'Unknown', dataBasis: 'Unknown' },
    actor: null,
    archived: row.archived !== 0,
    corrupted: true,
  };
}
