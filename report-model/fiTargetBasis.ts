import type { Plan } from '#engine/model/plan.ts';
import type { FiBasis, ProjectionSummary } from '#engine/projection/summary.ts';

type NotRetiring = FiBasis['notRetiring'][number];

/** What the target of financial independence (FI) rests on, with the names of those concerned. */
export interface FiTargetBasisFacts
  extends Pick<
    FiBasis,
    'spendingYear' | 'spendingSource' | 'retirementYear' | 'retirementRule' | 'personLastYearAlive'
  > {
  readonly withdrawalRatePct: number;
  readonly personName: string | null;
  readonly householdSize: number;
  readonly conversionExecuted: boolean;
  readonly notRetiring: readonly (Pick<NotRetiring, 'rule' | 'year' | 'lastYearAlive'> & {
    readonly personName: string | null;
  })[];
}

export function fiTargetBasisFacts(
  {
    fiBasis,
    lifetimeRothConversions,
  }: Pick<ProjectionSummary, 'fiBasis' | 'lifetimeRothConversions'>,
  { household, assumptions }: Pick<Plan, 'household' | 'assumptions'>,
): FiTargetBasisFacts {
  const nameOf = (personId: string | null) =>
    household.people.find(({ id }) => id === personId)?.name ?? null;
  return {
    spendingYear: fiBasis.spendingYear,
    spendingSource: fiBasis.spendingSource,
    withdrawalRatePct: assumptions.safeWithdrawalRatePct,
    personName: nameOf(fiBasis.personId),
    retirementYear: fiBasis.retirementYear,
    retirementRule: fiBasis.retirementRule,
    personLastYearAlive: fiBasis.personLastYearAlive,
    householdSize: household.people.length,
    conversionExecuted: lifetimeRothConversions > 0,
    notRetiring: fiBasis.notRetiring.map(({ personId: id, rule, year, lastYearAlive }) => ({
      personName: nameOf(id),
      rule,
      year,
      lastYearAlive,
    })),
  };
}
