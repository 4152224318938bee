import { expect, test } from 'vitest';
import type { Person } from '#engine/model/plan.ts';
import { exampleOf } from '../../examples/testing/exampleOf.ts';
import { planWithClaimAges } from './planWithClaimAges.ts';

test('moves the claims of the people who are named, and nobody else’s', () => {
  const plan = exampleOf('example-couple');
  const before = structuredClone(plan);
  const [alex, partner] = plan.household.people;
  const benefits = plan.incomes.filter((income) => income.type === 'socialSecurity');
  for (const { claimAge } of benefits) Object.assign(claimAge, { years: 66, months: 4 });
  const moved = planWithClaimAges(plan, { [alex?.id ?? '']: 62 });
  const claimOf = (person: Person | undefined) =>
    moved.incomes.find(
      (income) => income.type === 'socialSecurity' && income.personId === person?.id,
    );
  expect(claimOf(alex)).toMatchObject({ claimAge: { years: 62, months: 0 } });
  expect(claimOf(partner)).toMatchObject({ claimAge: { years: 66, months: 4 } });
  expect(benefits.map(({ claimAge }) => claimAge.years)).toEqual([66, 66]);
  expect(plan.accounts).toEqual(before.accounts);
});
