import { expect, test } from 'vitest';
import { householdPlan } from '#engine/projection/simulate/testing/projected.ts';
import { oasdiPaidIn, oasdiReturnForPerson } from './oasdiPaidIn.ts';
import { ratesForYear, todayDollarFactor } from './oasdiTables.ts';

const options = { selfEmployed: false, startYear: 2026, inflationPct: 2 };

test('each year has its own rates, and the latest hold on', () => {
  expect(ratesForYear(1936)).toBeNull();
  expect(ratesForYear(1950)).toMatchObject({ employee: 1.5, selfEmployed: null });
  expect(ratesForYear(1984)).toMatchObject({ employee: 5.4, employer: 5.7 });
  expect(ratesForYear(2012)).toMatchObject({ employee: 4.2, employer: 6.2, selfEmployed: 10.4 });
  expect(ratesForYear(2040)).toMatchObject({ employee: 6.2, employer: 6.2, selfEmployed: 12.4 });
});

test('dollars are carried by published prices, and from then on by those of the plan', () => {
  expect(todayDollarFactor(1983, 2026, 2)).toBeCloseTo((321.943 / 99.6) * 1.02, 10);
  expect(todayDollarFactor(2025, 2027, 2)).toBeCloseTo(1.02 ** 2, 10);
  expect(todayDollarFactor(2026, 2028, 2)).toBeCloseTo(1.02 ** 2, 10);
});

test('a year is taxed on all its earnings up to the wage base', () => {
  const rows = [
    { year: 2025, amount: 100_000 },
    { year: 2025, amount: 100_000 },
    { year: 2011, amount: 50_000 },
    { year: 1949, amount: -5 },
  ];
  // Earnings of 2025 were taxed up to 176,100.
  const own = 176_100 * 0.062 * 1.02 + ((50_000 * 0.042 * 321.943) / 224.939) * 1.02;
  const employer = 176_100 * 0.062 * 1.02 + ((50_000 * 0.062 * 321.943) / 224.939) * 1.02;
  expect(oasdiPaidIn(rows, options)).toMatchObject({
    paidInToday: expect.closeTo(own, 6),
    employerToday: expect.closeTo(employer, 6),
    projectedYears: [],
    excludedYears: [],
  });
  expect(oasdiPaidIn(rows, { ...options, selfEmployed: true }).employerToday).toBe(0);
});

test('work ahead is counted apart, and work that was not covered is named', () => {
  const rows = [
    { year: 1948, amount: 3_000 },
    { year: 2026, amount: 10_000 },
    { year: 2028, amount: 20_000 },
  ];
  const projectedEarnings = [2026, 2027, 2028].map((year) => ({ year, amount: 40_000 }));
  expect(oasdiPaidIn(rows, { ...options, selfEmployed: true, projectedEarnings })).toEqual({
    paidInToday: expect.closeTo(1_240),
    employerToday: 0,
    projectedToday: expect.closeTo(60_000 * 0.124),
    projectedEmployerToday: 0,
    projectedYears: [2027, 2028],
    excludedYears: [1948],
  });
});

test('benefits paid so far and those to expect are held against the tax', () => {
  const withBenefit = (change: object) =>
    householdPlan({
      household: {
        people: [
          {
            id: 'ann',
            name: 'Ann',
            dob: '1956-01-02',
            sex: 'female',
            retirementAge: 62,
            longevity: { planningAge: 95, source: 'manual' },
          },
        ],
      },
      incomes: [
        {
          type: 'socialSecurity',
          id: 'ss',
          personId: 'ann',
          piaMonthly: 1_000,
          earnings: [{ year: 2020, amount: 50_000 }],
          claimAge: { years: 68, months: 0 },
          ...change,
        },
      ],
    });
  const returnOf = (change: object = {}) =>
    oasdiReturnForPerson(withBenefit(change), 'ann', { ...options, discountRate: 0 });
  const found = returnOf();
  // The benefit was paid for two years. Claimed 20 months after full retirement age, it is larger
  // by 13⅓ %.
  expect(found?.receivedBeforeStart).toBeCloseTo(2 * 12_000 * (1 + (20 * 2) / 300), 6);
  const { getBackPv = 0, receivedBeforeStart = 0, paid } = found ?? {};
  expect(found?.ratio).toBeCloseTo(
    (getBackPv + receivedBeforeStart) / (paid?.paidInToday ?? 0),
    10,
  );
  // A widow who waits with her own claim is paid her late husband's benefit from her full
  // retirement age on.
  const lateHusband = {
    id: 'bob',
    relationship: 'deceased',
    dob: '1950-05-10',
    piaMonthly: 3_000,
    marriageYears: 20,
    remarriedAtAge: null,
  };
  const widow = returnOf({ claimAge: { years: 70, months: 0 }, formerSpouses: [lateHusband] });
  expect(widow?.receivedBeforeStart).toBeGreaterThan(3 * 36_000);
  expect(returnOf({ earnings: null })).toBeNull();
  expect(returnOf({ piaMonthly: 0 })).toBeNull();
  expect(returnOf({ disability: { onsetAge: 60 } })).toBeNull();
});
