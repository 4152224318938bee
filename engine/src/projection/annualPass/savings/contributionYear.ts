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
  /** Everybody in the household, because a spouse may own no account. */
  readonly personIds: readonly string[];
  /** Counts as the owner of accounts that name none. */
  readonly primaryPersonId: string;
  readonly wagesByPerson: ReadonlyMap<string, number>;
  readonly limits: YearContributionLimits;
  readonly hsaLimits: Pick<HsaLimitYear, 'selfOnly' | 'family'>;
  /** Months before Medicare, by person. Only in those may somebody pay into an HSA. */
  readonly marketplaceMonths: ReadonlyMap<string, number>;
  /** Keyed by `employerPlanKey`. */
  readonly employerPriorElectiveByPlanKey: ReadonlyMap<string, PriorElectiveDeferrals>;
}
