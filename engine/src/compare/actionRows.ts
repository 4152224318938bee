import type { AllocationRecord } from '../actions/publication/actionRecord.ts';
import type {
  PublishedActionRecord,
  ScheduleDiagnostic,
} from '../actions/publication/annualPublication.ts';
import { compareCodeUnits } from '../foundation/codeUnitOrder.ts';
import type { YearResult } from '../projection/yearResult.ts';

/** A planned action in two compared plans. */
export interface ScenarioActionComparisonRow {
  readonly actionId: string;
  /**
   * Null if the baseline has no result for the action. The same applies to `proposal`, for the
   * other plan.
   */
  readonly baseline: ScenarioActionRow | null;
  readonly proposal: ScenarioActionRow | null;
  readonly baselineScheduleDiagnostics: readonly ScenarioActionScheduleDiagnostic[];
  readonly proposalScheduleDiagnostics: readonly ScenarioActionScheduleDiagnostic[];
}

export interface ScenarioActionRow
  extends Pick<
    PublishedActionRecord,
    'actionId' | 'kind' | 'year' | 'personId' | 'readiness' | 'outcome' | 'reasons'
  > {
  /** The Roth account that a conversion goes into. Null if the action names none. */
  readonly destinationAccountId: string | null;
  /** The charity that a gift goes to. Null if the action names none. */
  readonly charityDesignationId: string | null;
  readonly requestedAmountCents: number;
  readonly executedAmountCents: number;
  readonly unexecutedAmountCents: number;
  readonly sourceAllocations: readonly ScenarioActionAllocation[];
}

export interface ScenarioActionAllocation
  extends Pick<AllocationRecord, 'allocationId' | 'sourceAccountId' | 'resolution'> {
  readonly requestedAmountCents: number;
  readonly executedAmountCents: number;
  readonly unexecutedAmountCents: number;
}

export type ScenarioActionScheduleDiagnostic = Omit<ScheduleDiagnostic, 'executorSource'>;

export function compareScenarioActionRows(
  baselineYears: readonly YearResult[],
  proposalYears: readonly YearResult[],
): ScenarioActionComparisonRow[] {
  const baseline = actionsOf(baselineYears);
  const proposal = actionsOf(proposalYears);
  const ids = [baseline, proposal].flatMap(({ rows, diagnostics }) => [
    ...rows.keys(),
    ...diagnostics.keys(),
  ]);
  return [...new Set(ids)].sort(compareCodeUnits).map((actionId) => ({
    actionId,
    baseline: baseline.rows.get(actionId) ?? null,
    proposal: proposal.rows.get(actionId) ?? null,
    baselineScheduleDiagnostics: baseline.diagnostics.get(actionId) ?? [],
    proposalScheduleDiagnostics: proposal.diagnostics.get(actionId) ?? [],
  }));
}

function actionsOf(years: readonly YearResult[]) {
  const publications = years.flatMap((year) => year.retirementActionPublication ?? []);
  const records = publications.flatMap((publication) => publication.records);
  const diagnostics = publications
    .flatMap(({ scheduleDiagnostics }) => scheduleDiagnostics)
    .map(({ executorSource: _, ...diagnostic }) => diagnostic);
  return {
    rows: new Map(records.map((record) => [record.actionId, rowOf(record)])),
    diagnostics: Map.groupBy(diagnostics, ({ actionId }) => actionId),
  };
}

function rowOf(record: PublishedActionRecord): ScenarioActionRow {
  const { request } = record;
  return {
    actionId: record.actionId,
    kind: record.kind,
    year: record.year,
    personId: record.personId,
    destinationAccountId:
      request.kind === 'rothConversion' ? request.destinationRothAccountId : null,
    charityDesignationId: request.kind === 'qcd' ? request.charity.designationId : null,
    ...centsOf(record),
    readiness: record.readiness,
    outcome: record.outcome,
    sourceAllocations: record.allocations.map((allocation) => ({
      allocationId: allocation.allocationId,
      sourceAccountId: allocation.sourceAccountId,
      resolution: allocation.resolution,
      ...centsOf(allocation),
    })),
    reasons: record.reasons,
  };
}

const centsOf = ({
  requestedAmount,
  executedAmount,
  unexecutedAmount,
}: Pick<AllocationRecord, 'requestedAmount' | 'executedAmount' | 'unexecutedAmount'>) => ({
  requestedAmountCents: requestedAmount,
  executedAmountCents: executedAmount,
  unexecutedAmountCents: unexecutedAmount,
});
