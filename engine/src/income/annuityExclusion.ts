import { jointLastSurvivorExpectancy } from '../longevity/survival.ts';
import type { Annuity } from '../model/guaranteedIncome.ts';
import { dobYear, type Person } from '../model/household.ts';
import type { ParameterPack } from '../params/lawPack.ts';
import { annuityExpectedReturnMultiple } from '../params/lookups.ts';
import { annuityPayoutForm } from './annuityPayout.ts';
import { firstPaymentYear } from './guaranteedIncomeYear.ts';

/**
 * How a non-qualified annuity's payments return what was paid for it: the same fraction of each is
 * free of tax, until the whole price is returned (IRC § 72(b)).
 */
export interface AnnuityExclusionState {
  readonly ratio: number;
  /** The part of the price that payments have not returned yet. */
  readonly remaining: number;
}

export interface PurchasedPayments {
  readonly investment: number;
  readonly firstYear: number;
  readonly expectedReturnMultiple: number;
  /** The payment of a year in which the owner is alive. */
  readonly paymentIn: (year: number) => number;
}

/**
 * The state at the beginning of a year, calculated from the first payment on, as if the owner had
 * received every payment since.
 */
export function exclusionStateBefore(
  year: number,
  { investment, firstYear, expectedReturnMultiple, paymentIn }: PurchasedPayments,
): AnnuityExclusionState {
  const expectedReturn = paymentIn(firstYear) * expectedReturnMultiple;
  const ratio = expectedReturn > 0 ? Math.min(1, investment / expectedReturn) : 0;
  let remaining = investment;
  for (let paidYear = firstYear; paidYear < year; paidYear += 1) {
    remaining -= Math.min(remaining, paymentIn(paidYear) * ratio);
  }
  return { ratio, remaining };
}

/** For how many years an annuity is expected to pay, counted in full yearly payments. */
export function annuityExclusionMultiple(
  pack: ParameterPack,
  account: Readonly<Annuity>,
  owner: Readonly<Pick<Person, 'dob' | 'sex'>>,
  joint: Readonly<Pick<Person, 'dob' | 'sex'>> | undefined,
): number {
  const startAge = firstPaymentYear(account, owner) - dobYear(owner.dob);
  const ownerYears = annuityExpectedReturnMultiple(pack, startAge);
  const form = annuityPayoutForm(account);
  if (form.kind === 'periodCertain') return Math.max(ownerYears, form.certainYears);
  if (form.kind === 'lifeOnly' || joint === undefined) return ownerYears;
  const jointAge = Math.max(0, startAge + dobYear(owner.dob) - dobYear(joint.dob));
  const eitherYears = jointLastSurvivorExpectancy(startAge, owner.sex, jointAge, joint.sex);
  return ownerYears + (form.survivorPct / 100) * Math.max(0, eitherYears - ownerYears);
}
