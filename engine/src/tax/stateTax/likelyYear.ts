import type { StateFilingStatus } from '../../params/stateFilingStatus.ts';
import type { RecipientBenefits } from '../recipientSocialSecurity.ts';
import type { RetirementDistributionFact } from '../retirementDistributionFacts.ts';
import type { OwnerStateTaxFacts } from '../stateHouseholdFacts.ts';

/** What is known about a household's year, from which facts that nobody stated are derived. */
export interface LikelyYear {
  readonly year: number;
  readonly filingStatus: StateFilingStatus;
  readonly rows: readonly RetirementDistributionFact[];
  /**
   * The people in the stated `ownerStateTaxFacts` or, if these are absent, the recipients of
   * `rows`.
   */
  readonly owners: readonly OwnerStateTaxFacts[];
  /**
   * Social Security by person. Unless stated otherwise, the federal return includes the same part
   * of everybody's benefits.
   */
  readonly recipients: readonly RecipientBenefits[];
  /** The benefits paid, whether taxable or not. */
  readonly socialSecurity: number;
  readonly taxableSocialSecurity: number;
  readonly federalAgi: number;
  /** The federal AGI without Social Security. */
  readonly otherIncome: number;
  readonly usGovernmentInterest: number;
  /**
   * Capital gains, which all count as long-term, because no input tells how long an asset was held.
   */
  readonly gains: number;
}
