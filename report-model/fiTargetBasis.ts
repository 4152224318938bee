/*
 * Gathers what the headline results tell about the basis of the FI target. The years, rules and
 * spending source pass through from the projection's `fiBasis`, while the withdrawal rate, the
 * household size and the names come from the plan. People appear by name instead of by id, so the
 * facts can be read without the plan.
 */
import type { Plan } from '#engine/model/plan.ts';
import type { ProjectionSummary } from '#engine/projection/summary.ts';
import type { ReportBlocks } from './reportBlocks.ts';

/** What the target of financial independence (FI) is based on. */
export type FiTargetBasisFacts = ReportBlocks['headline-results']['fiBasis'];

export function fiTargetBasisFacts(
  {
    fiBasis,
    lifetimeRothConversions,
  }: Pick<ProjectionSummary, 'fiBasis' | 'lifetimeRothConversions'>,
  { household, assumptions }: Pick<Plan, 'household' | 'assumptions'>,
): FiTargetBasisFacts {
  // Gives null both for a null id and for an id that nobody in the household has, so a missing
  // person does not throw.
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
