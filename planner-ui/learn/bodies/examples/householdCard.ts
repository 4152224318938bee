import { selectedLogicalBalanceAccounts } from '#engine/model/accountIdentity.ts';
import { dobYear } from '#engine/model/household.ts';
import type { Plan } from '#engine/model/plan.ts';
import { EXAMPLE_FIXED_YEAR } from '#engine/projection/projectionStartYear.ts';
import { fmtMoney } from '#report-model/moneyFormats.ts';
import { US_STATES } from '../../../kit/usStates.ts';
import type { HouseholdCard } from './exampleBody.ts';

/** Describes a household by a few facts from its plan. */
export function householdCard(plan: Plan, summary: string): HouseholdCard {
  const { household, accounts, incomes, expenses } = plan;
  const ages = household.people.map(({ dob }) => EXAMPLE_FIXED_YEAR - dobYear(dob));
  const savings = selectedLogicalBalanceAccounts(accounts).reduce(
    (sum, { balance }) => sum + balance,
    0,
  );
  const pay = payOf(plan);
  const claims = incomes.flatMap((income) =>
    income.type === 'socialSecurity' ? income.claimAge.years : [],
  );
  const assumptions = [
    { label: `Age in ${EXAMPLE_FIXED_YEAR}`, value: ages.join(' and ') },
    { label: 'State', value: US_STATES.find(({ value }) => value === household.state)?.label },
    { label: 'Pay', value: pay.length > 0 ? yearly(pay) : 'none' },
    { label: 'Savings', value: fmtMoney(savings) },
    { label: 'Spending', value: yearly([expenses.baseAnnual]) },
    {
      label: 'Social Security',
      value: claims.length > 0 ? `from ${[...new Set(claims)].join(' and ')}` : 'none',
    },
  ];
  return {
    name: `The ${household.people.map(({ name }) => name).join(' & ')} household`,
    assumptions: assumptions.map(({ label, value = '' }) => ({ label, value })),
    summary,
  };
}

/**
 * The pay of each job in the first year. Includes recurring income, because the examples enter
 * part-time work and consulting that way.
 */
function payOf({ household, incomes }: Plan): readonly number[] {
  return incomes.flatMap((income) => {
    if (income.type === 'recurring') {
      return (income.startYear ?? EXAMPLE_FIXED_YEAR) <= EXAMPLE_FIXED_YEAR
        ? income.annualAmount
        : [];
    }
    if (income.type !== 'wages') return [];
    const earner = household.people.find(({ id }) => id === income.personId);
    if (!earner) return [];
    const age = EXAMPLE_FIXED_YEAR - dobYear(earner.dob);
    const lastAge = income.endAge ?? earner.retirementAge ?? Number.POSITIVE_INFINITY;
    return age < lastAge ? income.annualGross : [];
  });
}

const yearly = (amounts: readonly number[]): string =>
  `${amounts.map(fmtMoney).join(' + ')} a year`;
