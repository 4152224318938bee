import type { RecipientBenefits } from '../recipientSocialSecurity.ts';
import type { RetirementDistributionFact } from '../retirementDistributionFacts.ts';
import type { OwnerStateTaxFacts } from '../stateHouseholdFacts.ts';

/** A household's year, as far as it tells facts that nobody stated. */
export interface LikelyYear {
  readonly year: number;
  readonly rows: readonly RetirementDistributionFact[];
  /** Who received them, with what was stated of each. */
  readonly owners: readonly OwnerStateTaxFacts[];
  readonly recipients: readonly RecipientBenefits[];
  readonly taxableSocialSecurity: number;
  /** Federal AGI without Social Security. */
  readonly otherIncome: number;
  readonly usGovernmentInterest: number;
  /** No input tells how long an asset was held: a retired household's gains are long-term ones. */
  readonly gains: number;
}
