import { selectedLogicalBalanceAccounts } from '#engine/model/accountIdentity.ts';
import { dobYear } from '#engine/model/household.ts';
import type { Plan } from '#engine/model/plan.ts';
import { EXAMPLE_FIXED_YEAR } from '#engine/projection/projectionStartYear.ts';
import { fmtMoney } from '#report-model/moneyFormats.ts';
import { US_STATES } from '../../../kit/usStates.ts';
import type { HouseholdCard } from './exampleBody.ts';

/** A household in a few facts, which its plan tells itself. */
export function householdCard(plan: Plan, summary: string): HouseholdCard {
  const { household, accounts, incomes, expenses } = plan;
  const ages = household.people.map(({ dob }) => EXAMPLE_FIXED_YEAR - dobYear(dob));
  const savings = selectedLogicalBalanceAccounts(accounts).reduce(
    (sum, { balance }) => sum + balance,
    0,
  );
  const pay = incomes.flatMap((income) => (income.type === 'wages' ? income.annualGross : []));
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

const yearly = (amounts: readonly number[]): string =>
  `${amounts.map(fmtMoney).join(' + ')} a year`;
