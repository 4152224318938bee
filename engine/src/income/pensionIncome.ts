import type { Pension } from '../model/guaranteedIncome.ts';
import {
  type CharacterizedPensionPayment,
  characterizePensionDistribution,
} from '../tax/retirementDistributionFacts.ts';
import {
  fullAnnualPayment,
  type GuaranteedIncomeYear,
  type IncomeLives,
  incomeLives,
  type Payee,
} from './guaranteedIncomeYear.ts';
import { chosenLumpSum } from './pensionRollovers.ts';

/** What a pension pays in a year, and to whom; null when it pays nothing. */
export function pensionPaymentOfYear(
  account: Pension,
  household: GuaranteedIncomeYear,
): CharacterizedPensionPayment | null {
  const { year } = household;
  const lumpSum = chosenLumpSum(account, household);
  if (lumpSum !== null && year >= lumpSum.electionYear) return null;
  const lives = incomeLives(account, household);
  const { owner, startYear } = lives;
  if (year < startYear) return null;
  const payee = payeeOfPension(account, lives, household);
  const sharePct = payee === owner ? 100 : account.survivorPct;
  const amount = (fullAnnualPayment(account, year - startYear) * sharePct) / 100;
  if (payee === undefined || amount <= 0) return null;
  return characterizePensionDistribution({
    account,
    sourceOwnerPersonId: owner.person.id,
    payeePersonId: payee.person.id,
    federallyIncludedAmount: amount,
    recipientAgeYears: payee.ageAttained,
    taxYear: year,
    payeeDateOfBirth: payee.person.dob,
    paymentsBeganYear: payee === owner ? startYear : undefined,
  });
}

/**
 * The person who is paid: the owner, then the survivor. Nobody is paid as a survivor if the owner
 * died before the pension began.
 */
function payeeOfPension(
  { startAge }: Pension,
  { owner, other }: IncomeLives,
  { lifeAgeOf }: GuaranteedIncomeYear,
): Payee | undefined {
  if (owner.alive) return owner;
  return other?.alive === true && lifeAgeOf(owner.person) >= startAge ? other : undefined;
}
