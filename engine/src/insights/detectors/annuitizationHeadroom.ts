/*
 * Looks for a plan that runs to 95 or later with no annuity and no lifelong pension, and sizes a
 * sample annuity for it. The checks come first: a living person with a long plan, no lifetime
 * income, enough liquid savings and a first payment that is not too far off. Then the premium
 * follows from the largest liquid account, and the monthly income from the premium and the
 * starting age. The same figures go into the card's text, its evidence and the account that the
 * preview adds.
 */
import { wholeDollars } from '../../foundation/wholeDollars.ts';
import { spiaPayoutRate } from '../../income/spiaPayout.ts';
import type { Annuity } from '../../model/guaranteedIncome.ts';
import { canonicalPeopleOrder, dobYear, lastYearAlive } from '../../model/household.ts';
import { possessiveOf } from '../../model/possessiveOf.ts';
import type { DetectorContext } from '../card.ts';
import { type Finding, previewableDetector } from '../detector.ts';
import { largestLiquidAccount } from './largestLiquidAccount.ts';
import {
  ILLUSTRATIVE_PREMIUM_CAP_DOLLARS,
  ILLUSTRATIVE_PREMIUM_FRACTION_OF_LIQUID,
  MAX_YEARS_TO_FIRST_PAYMENT,
  MIN_LIQUID_BALANCE_DOLLARS,
} from './thresholds.ts';

const LONG_LIFE_AGE = 95;
const FIRST_PAYMENT_AGE = 65;
const LAST_PAYMENT_AGE = 95;

/**
 * Offers a life annuity (SPIA) to people who plan for a long life on savings and Social Security.
 */
export const annuitizationHeadroom = previewableDetector({
  id: 'annuitization-headroom',
  category: 'longevity-insurance-geography',
  version: 1,
  previewsMonteCarlo: true,
  name: 'Annuitization headroom',
  find: findUninsuredLongLife,
});

function findUninsuredLongLife({ plan, projection }: DetectorContext): Finding | null {
  const { accounts, household } = plan;
  const { startYear } = projection;
  // An annuity on a shorter life would pay nothing in the years that it is bought for.
  const longLived = household.people.filter(
    (person) => person.longevity.planningAge >= LONG_LIFE_AGE && lastYearAlive(person) >= startYear,
  );
  // One person is insured even if several qualify: the first in canonical order.
  const [annuitant] = canonicalPeopleOrder(longLived);
  if (annuitant === undefined) return null;
  // This is the longest plan among those who qualify, which need not be the annuitant's. The list
  // cannot be empty here, because an annuitant was found.
  const planningAge = Math.max(...longLived.map(({ longevity }) => longevity.planningAge));
  // The whole household is checked, so one person's pension rules out the card for both partners.
  // A pension with a lump-sum election is passed over.
  const hasLifetimeIncome = accounts.some(
    (account) =>
      account.type === 'annuity' ||
      (account.type === 'pension' && account.lumpSumElection === undefined),
  );
  const funding = largestLiquidAccount(accounts);
  if (hasLifetimeIncome || !funding || funding.balance < MIN_LIQUID_BALANCE_DOLLARS) return null;

  // Age counts calendar years only: someone born in 1960 is 66 throughout 2026.
  const age = startYear - dobYear(annuitant.dob);
  // Payments start at the present age, held between 65 and 95. At 50 they wait until 65, at 70
  // they start at once, and at 97 the rate for 95 is used.
  const startAge = Math.min(Math.max(age, FIRST_PAYMENT_AGE), LAST_PAYMENT_AGE);
  // Past 95, `startAge - age` is negative, and the wait must then count as zero.
  const yearsToFirstPayment = Math.max(0, startAge - age);
  if (yearsToFirstPayment > MAX_YEARS_TO_FIRST_PAYMENT) return null;
  // The premium is a quarter of the account, so 400,000 gives 100,000, until the cap takes over
  // for larger balances.
  const premium = Math.min(
    funding.balance * ILLUSTRATIVE_PREMIUM_FRACTION_OF_LIQUID,
    ILLUSTRATIVE_PREMIUM_CAP_DOLLARS,
  );
  const monthlyAmount = (premium * spiaPayoutRate(startAge)) / 12;
  const monthly = `${wholeDollars(monthlyAmount)}/mo`;
  // The id is built from the start year and the funding account, so screening the same plan again
  // gives the same id.
  const annuity: Annuity = {
    id: `annuitization-headroom-preview-${startYear}-${funding.id}`,
    type: 'annuity',
    name: 'SPIA (preview)',
    ownerPersonId: annuitant.id,
    annualReturnPct: null,
    startAge,
    monthlyAmount,
    colaPct: 0,
    taxablePct: 100,
    purchase: {
      year: startYear,
      premium,
      fundingAccountId: funding.id,
      taxQualification: 'nonQualified',
    },
  };
  // The patch repeats the plan's accounts and puts the annuity after them.
  return {
    title: 'Planning to 95+ with no lifetime income beyond Social Security',
    rationale: `Your plan runs to ${planningAge} with no pension or annuity income. Trading ${wholeDollars(premium)} of liquid savings for a life annuity on ${possessiveOf(annuitant.name)} life from age ${startAge} (~${monthly}) insures the years past life expectancy, the exact risk a long planning age worries about, at the cost of liquidity and estate. The Monte Carlo page's annuitization sweep shows the full success-vs-legacy frontier.`,
    impact: {
      qualitative:
        'Preview the SPIA against your full plan: guaranteed lifetime income and steadier late-life funding, priced against the liquidity and estate it costs.',
    },
    confidence: 'medium',
    severity: 'info',
    evidence: [
      { label: 'Planning age', value: String(planningAge) },
      {
        label: 'Largest liquid account balance (SPIA funding source)',
        value: wholeDollars(funding.balance),
        year: startYear,
      },
      { label: 'Illustrative SPIA premium', value: wholeDollars(premium), year: startYear },
      {
        label: `Illustrative monthly income (from age ${startAge})`,
        value: monthly,
        year: startYear + yearsToFirstPayment,
      },
    ],
    learnSlug: 'pensions-and-annuities',
    plannerRoute: 'monte-carlo',
    action: {
      kind: 'preview-scenario',
      scenarioName: 'Model a cover-the-floor SPIA purchase',
      patch: { accounts: [...accounts, annuity] },
    },
  };
}
