/*
 * Compares claim ages for one person whose yearly benefits are round enough to add up by hand.
 * Every comparison goes through one helper with neutral defaults, and each test overrides only
 * what it is about: growth, the length of the series, wages or the claim ages.
 */
import { expect, test } from 'vitest';
import { type BreakEvenInput, breakEvenClaimAges, claimBreakEven } from './breakEven.ts';

// Born on January 2: benefits are paid from January of the year in which the claim age is reached.
const ann = { id: 'ann', name: 'Ann', dob: '1966-01-02' };

/**
 * Without inflation, growth, a haircut or wages, a balance is just the yearly benefit times the
 * years paid. The overrides are spread last so that they replace these defaults.
 */
const compared = (change: Partial<BreakEvenInput> = {}) =>
  claimBreakEven({
    person: ann,
    piaMonthly: 1_000,
    claimAges: [62, 67, 70],
    startYear: 2026,
    assumptions: { inflationPct: 0, ssCola: { mode: 'matchInflation' }, ssHaircut: null },
    growthPct: 0,
    throughAge: 95,
    wages: () => 0,
    ...change,
  });

test('a later claim catches up once its larger checks make up for the years without any', () => {
  // The benefit is 8,400 a year if claimed at 62, 12,000 at 67 and 14,880 at 70.
  const { series, crossings, withheldClaimAges } = compared();
  // The year of the claim counts in full, so by 70 the claims have paid for nine years, four years
  // and one year: 9 × 8,400, 4 × 12,000 and 1 × 14,880.
  expect(series.find(({ age }) => age === 70)?.cumulative).toEqual(
    new Map([
      [62, expect.closeTo(75_600)],
      [67, 48_000],
      [70, expect.closeTo(14_880)],
    ]),
  );
  // At 77 the claim at 62 has paid 16 × 8,400 = 134,400 and the claim at 67 has paid 11 × 12,000 =
  // 132,000. The gap of 2,400 closes at 3,600 a year, hence the fraction after 77.
  expect(crossings).toEqual([
    { early: 62, late: 67, age: expect.closeTo(77 + 2_400 / 3_600) },
    { early: 62, late: 70, age: expect.closeTo(79 + 2_400 / 6_480) },
    { early: 67, late: 70, age: expect.closeTo(81.5) },
  ]);
  expect(withheldClaimAges).toEqual([]);
});

test('checks that earn more favour the early claim, and a short life never sees the late one', () => {
  const ages = (change: Partial<BreakEvenInput>) =>
    compared(change).crossings.map(({ age }) => age);
  expect(ages({ growthPct: 3 })[0]).toBeGreaterThan(80);
  expect(ages({ growthPct: 7 })).toEqual([null, null, null]);
  // The first crossing lies between 77 and 78, so a series that ends at 77 misses it.
  expect(ages({ throughAge: 77 })).toEqual([null, null, null]);
  expect(compared({ throughAge: 61 })).toMatchObject({
    series: [],
    crossings: [{ age: null }, {}, {}],
  });
});

test('what work withholds from an early claim comes back at full retirement age', () => {
  // Ann turns 62 in 2028, so these wages touch only her benefits at 62 and 63. The claims at 67
  // and 70 start after the work has ended.
  const wages = (_: string, year: number) => (year < 2030 ? 200_000 : 0);
  const { series, withheldClaimAges } = compared({ wages });
  // The difference between two balances is the payment of that year only because growth is 0 here.
  // At 62 there is no earlier point, so the balance before it counts as 0.
  const paidAt = (age: number) => {
    const [before, after] = [age - 1, age].map((at) => series.find((point) => point.age === at));
    return (after?.cumulative.get(62) ?? 0) - (before?.cumulative.get(62) ?? 0);
  };
  expect(withheldClaimAges).toEqual([62]);
  expect([62, 63, 64].map(paidAt)).toEqual([0, 0, expect.closeTo(8_400)]);
  // The two withheld years count as years of waiting. So the benefit is lower by 20 % (36 months
  // early), not by 30 % (60 months early).
  expect(paidAt(68)).toBeCloseTo(9_600);
});

test('only ages that are still ahead are compared', () => {
  expect(breakEvenClaimAges(ann, 2026)).toEqual([62, 67, 70]);
  // This person turns 68 in 2026, so 62 and the full retirement age have passed.
  expect(breakEvenClaimAges({ dob: '1958-05-10' }, 2026)).toEqual([70]);
  // An age reached in the first year itself is still open, as 62 is here. The full retirement age
  // of 66 years and 10 months is cut to whole years.
  expect(breakEvenClaimAges({ dob: '1959-06-01' }, 2021)).toEqual([62, 66, 70]);
  expect(() => compared({ claimAges: [62.5] })).toThrow('whole number of years; got 62.5');
  expect(() => compared({ startYear: 2030 })).toThrow('Claim age 62 falls before 2030');
});
