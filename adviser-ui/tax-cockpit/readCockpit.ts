import type { Answer, RefusalReason } from '#archive-parser/records/answers.ts';
import type { BaselineSummary } from '#archive-parser/records/plans/baselineRules.ts';
import type { CpaMemoSummary } from '#archive-parser/records/taxRecords/cpaMemoBody.ts';
import type { RolloverReviewSummary } from '#archive-parser/records/taxRecords/rolloverReviewBody.ts';
import type { TaxChecklistRecord } from '#archive-parser/records/taxRecords/taxChecklistBody.ts';
import { sha256 } from '#engine/foundation/structuralIds.ts';
import type { Plan } from '#engine/model/plan.ts';
import { parsedPlanSnapshotHash } from '#engine/scenarios/planSnapshotHash.ts';
import { errorText } from '#planner-ui/explain/errorText.ts';
import type { LibraryApi } from '#window-bridge/library/libraryApi.ts';
import { readProposal } from '../library/readProposal.ts';
import { parseStoredPlan } from '../library/storedPlan.ts';

export type CockpitReading = CockpitData | BaselineChoice | Unread;

/** A proposal, the baseline with which it is compared, and the tax records of the proposal. */
export interface CockpitData extends TaxPapers {
  readonly kind: 'pair';
  readonly clientId: string;
  readonly planId: string;
  readonly baselineId: string;
  readonly proposalPlan: Plan;
  readonly baselinePlan: Plan;
  /**
   * The SHA-256 hash of the proposal's stored text. If that has changed since, the library refuses
   * to create a checklist or a rollover review.
   */
  readonly planSha: string;
  readonly proposalSnapshotHash: string;
  /**
   * The baselines that can be chosen, newest first. An archived one is included only if it is open,
   * and comes last.
   */
  readonly baselines: readonly BaselineSummary[];
}

/** The tax records of a plan for all baselines, newest first. */
interface TaxPapers {
  readonly checklists: readonly TaxChecklistRecord[];
  /** Why some checklists are missing. Null if none is missing. */
  readonly checklistsRefusal: RefusalReason | null;
  readonly reviews: readonly RolloverReviewSummary[];
  readonly reviewsRefusal: RefusalReason | null;
  /** Memos whose checklist is missing in this library, or cannot be read. */
  readonly restoredMemos: readonly CpaMemoSummary[];
}

/** The baselines to choose from, because the address names none yet. */
interface BaselineChoice {
  readonly kind: 'choice';
  readonly baselines: readonly BaselineSummary[];
}

interface Unread {
  readonly kind: 'unread';
  readonly error: string;
}

/** Reads the records for the tax cockpit. If that fails, returns the reason. */
export async function readCockpit(
  library: LibraryApi,
  planId: string,
  baselineId: string | null,
): Promise<CockpitReading> {
  try {
    return await readRecords(library, planId, baselineId);
  } catch (error) {
    return unread(errorText(error));
  }
}

async function readRecords(
  library: LibraryApi,
  planId: string,
  baselineId: string | null,
): Promise<CockpitReading> {
  const proposal = await readProposal(library, planId);
  if (!proposal.ok) return unread(proposal.error);
  const clientId = proposal.client.id;
  const readable = withoutCorrupted(await library.listBaselines(clientId));
  const active = readable.filter(({ archived }) => !archived);
  if (baselineId === null) {
    return active.length === 0
      ? unread('Lock a readable baseline before opening the tax cockpit.')
      : { kind: 'choice', baselines: active };
  }
  const chosen = readable.find(({ id }) => id === baselineId);
  if (!chosen) return unread('The selected locked baseline is unavailable.');
  const [baseline, papers] = await Promise.all([
    library.loadBaseline(baselineId),
    readTaxPapers(library, { clientId, planId }),
  ]);
  if (!baseline.ok) return unread('The selected locked baseline is unreadable.');
  return {
    kind: 'pair',
    clientId,
    planId,
    baselineId,
    proposalPlan: proposal.plan,
    baselinePlan: parseStoredPlan(baseline.value.json, 'The locked baseline'),
    planSha: `sha256:${sha256(proposal.json)}`,
    proposalSnapshotHash: parsedPlanSnapshotHash(proposal.plan),
    baselines: chosen.archived ? [...active, chosen] : active,
    ...papers,
  };
}

/**
 * Reads the tax records of a plan. Unreadable ones are left out, so that the others can still be
 * used.
 */
async function readTaxPapers(
  library: LibraryApi,
  ofPlan: { readonly clientId: string; readonly planId: string },
): Promise<TaxPapers> {
  const [listed, reviews, memos] = await Promise.all([
    library.listTaxChecklists(ofPlan),
    library.listRolloverReviews(ofPlan),
    library.listCpaMemos(ofPlan),
  ]);
  const loaded = await Promise.all(
    readableOf(listed).map(({ id }) => library.loadTaxChecklist(id)),
  );
  const checklists = loaded.flatMap((checklist) => (checklist.ok ? [checklist.value] : []));
  const checklistIds = new Set(checklists.map(({ id }) => id));
  return {
    checklists,
    checklistsRefusal: refusalOf(listed) ?? loaded.find((one) => !one.ok)?.reason ?? null,
    reviews: readableOf(reviews),
    reviewsRefusal: refusalOf(reviews),
    restoredMemos: readableOf(memos).filter(({ checklistId }) => !checklistIds.has(checklistId)),
  };
}

interface Listed {
  readonly corrupted?: true;
}

const readableOf = <Row extends Listed>(rows: Answer<readonly Row[]>): readonly Row[] =>
  rows.ok ? withoutCorrupted(rows.value) : [];

function refusalOf(rows: Answer<readonly Listed[]>): RefusalReason | null {
  if (!rows.ok) return rows.reason;
  return rows.value.some(({ corrupted }) => corrupted) ? 'corrupted' : null;
}

const withoutCorrupted = <Row extends Listed>(rows: readonly Row[]): readonly Row[] =>
  rows.filter(({ corrupted }) => !corrupted);

const unread = (error: string): Unread => ({ kind: 'unread', error });
