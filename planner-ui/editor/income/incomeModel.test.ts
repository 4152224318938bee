import { expect, test } from 'vitest';
import type { Person, SocialSecurityIncome } from '#engine/model/plan.ts';
import { getExampleById } from '../../examples/examplePlans.ts';
import { planWithClaimAges, resolvePia } from './incomeModel.ts';

const bornIn = (year: number) => ({ dob: `${year}-06-15`, retirementAge: null }) as Person;
const earnings = [{ year: 2000, amount: 50_000 }];
const COLA_SENTENCE =
  "PIA uses the plan's COLA assumption for cost-of-living increases SSA has not yet announced";

test.each<[what: string, birthYear: number, stream: object, warning: string | null]>([
  ['an entered amount', 1960, { piaMonthly: 0, earnings }, null],
  ['nothing to go by', 1960, { earnings: [] }, 'No PIA entered and no earnings history.'],
  [
    'earnings under an older law',
    1910,
    { earnings },
    'Earnings history could not be used (eligibility_before_1979).',
  ],
  ['earnings whose tables and increases are published', 1955, { earnings }, null],
  [
    'a later start than the published increases',
    1963,
    { earnings },
    `${COLA_SENTENCE} (2026, 2027, 2028, 2029).`,
  ],
  [
    'tables and increases of the future',
    1966,
    { earnings },
    `PIA uses stand-in SSA tables for years beyond published data. ${COLA_SENTENCE} (2028, 2029).`,
  ],
])('says what a benefit rests on: %s', (_, birthYear, members, warning) => {
  const startYear = birthYear === 1955 ? 2026 : 2030;
  const stream = { piaMonthly: null, ...members } as SocialSecurityIncome;
  const resolved = resolvePia(bornIn(birthYear), stream, { startYear, colaAssumptionPct: 2.5 });
  expect(resolved.warning).toBe(warning);
  expect(resolved.detail !== null).toBe(resolved.piaMonthly !== null && stream.piaMonthly === null);
});

test('moves the claims of the people who are named, and nobody else’s', () => {
  const plan = getExampleById('example-couple')?.build();
  if (!plan) throw new Error('There is no such example');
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
