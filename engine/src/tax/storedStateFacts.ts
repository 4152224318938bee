import type { StateTaxYearHouseholdFacts } from '../model/householdYearFacts.ts';
import type { Plan } from '../model/planSchema.ts';
import type {
  AnnualEvidenceCompleteness,
  QcdEventEvidence,
  RetirementDistributionEvidence,
  StateHsaYearEvidence,
  StateIraBasisYearEvidence,
  StateTaxPlanFacts,
} from '../model/stateTaxFacts.ts';

export type PlanWithStateFacts = Readonly<Pick<Plan, 'household' | 'stateTaxFacts'>>;

/**
 * The facts for state taxes that a plan stores, by tax year. Within a year, they keep the plan's
 * order. `basisPoolEvidence` is not among them.
 */
export interface StoredStateFacts {
  readonly householdFacts: ReadonlyMap<number, StateTaxYearHouseholdFacts>;
  readonly hsaEvidence: ByYear<StateHsaYearEvidence>;
  readonly iraBasisEvidence: ByYear<StateIraBasisYearEvidence>;
  readonly completeness: ByYear<AnnualEvidenceCompleteness>;
  readonly distributionEvidence: ByYear<RetirementDistributionEvidence>;
  readonly qcdEvidence: ByYear<QcdEventEvidence>;
}

type ByYear<Row> = ReadonlyMap<number, readonly Row[]>;

const indexes = new WeakMap<StateTaxPlanFacts, StoredStateFacts>();

/**
 * The stored facts of a plan, indexed by year. The index is built once, because a projection reads
 * it many times in each year.
 */
export function storedStateFacts({
  stateTaxFacts,
}: Pick<PlanWithStateFacts, 'stateTaxFacts'>): StoredStateFacts {
  let index = indexes.get(stateTaxFacts);
  if (index === undefined) {
    index = indexByYear(stateTaxFacts);
    indexes.set(stateTaxFacts, index);
  }
  return index;
}

function indexByYear(facts: StateTaxPlanFacts): StoredStateFacts {
  return {
    householdFacts: new Map(facts.householdYearFacts.map((row) => [row.year, row])),
    hsaEvidence: byTaxYear(facts.hsaYearEvidence),
    iraBasisEvidence: byTaxYear(facts.iraBasisYearEvidence),
    completeness: byTaxYear(facts.annualEvidenceCompleteness),
    distributionEvidence: byTaxYear(facts.retirementDistributionEvidence),
    qcdEvidence: byTaxYear(facts.qcdEventEvidence),
  };
}

function byTaxYear<Row extends { readonly taxYear: number }>(
  rows: readonly Row[] = [],
): ByYear<Row> {
  return Map.groupBy(rows, ({ taxYear }) => taxYear);
}
