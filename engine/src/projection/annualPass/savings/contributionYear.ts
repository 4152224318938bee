import type { HsaLimitYear } from '../../../params/yearTables.ts';
import type { PassState } from '../passState.ts';
import type { YearFacts } from '../yearFacts.ts';
import type { YearContributionLimits } from './contributionLimits.ts';
import type { PriorElectiveDeferrals } from './electiveDeferrals.ts';

/** What decides how much a household saves in a year. */
export interface ContributionYear
  extends Pick<YearFacts, 'year' | 'inflFactor' | 'stateOf' | 'filingStatusForYear'>,
    Pick<PassState, 'balances'> {
  readonly startYear: number;
  /** Everybody in the household, even those who own no account. */
  readonly personIds: readonly string[];
  /** The first person of the plan. */
  readonly primaryPersonId: string;
  readonly wagesByPerson: ReadonlyMap<string, number>;
  readonly limits: YearContributionLimits;
  readonly hsaLimits: Pick<HsaLimitYear, 'selfOnly' | 'family'>;
  /** Months before Medicare, by person. HSA limits count only these. */
  readonly marketplaceMonths: ReadonlyMap<string, number>;
  /** Keyed by `employerPlanKey`. */
  readonly employerPriorElectiveByPlanKey: ReadonlyMap<string, PriorElectiveDeferrals>;
}
