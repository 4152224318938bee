import type { StateFilingStatus } from '../../params/stateFilingStatus.ts';
import type { RecipientBenefits } from '../recipientSocialSecurity.ts';
import type { RetirementDistributionFact } from '../retirementDistributionFacts.ts';
import type { OwnerStateTaxFacts } from '../stateHouseholdFacts.ts';

/** A household's year, as far as it tells facts that nobody stated. */
export interface LikelyYear {
  readonly year: number;
  readonly filingStatus: StateFilingStatus;
  readonly rows: readonly RetirementDistributionFact[];
  /** Who received them, with what was stated of each. */
  readonly owners: readonly OwnerStateTaxFacts[];
  /** The federal return includes the same part of everybody's benefits. */
  readonly recipients: readonly RecipientBenefits[];
  /** Before tax. */
  readonly socialSecurity: number;
  readonly taxableSocialSecurity: number;
  readonly federalAgi: number;
  /** The same without Social Security. */
  readonly otherIncome: number;
  readonly usGovernmentInterest: number;
  /** No input tells how long an asset was held: a retired household's gains are long-term ones. */
  readonly gains: number;
}
