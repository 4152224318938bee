/*
 * Checks how a year's excess earnings are derived from wages, then how they are charged month by
 * month against the benefits due. Most cases go through one helper, which feeds the same dues to
 * all twelve months and records the credits as text, so that both amounts and order can be
 * compared.
 */
import { expect, test } from 'vitest';
import {
  type EarningsTestDue,
  type EarningsTestInput,
  earningsTestYear,
  excessEarnings,
} from './earningsTest.ts';

const limits = { belowFraExemptAnnual: 24_480, fraYearExemptAnnual: 65_160 };

// Wages, months from January to full retirement, excess.
test.each([
  [30_000, 24, 2_760],
  [24_480, 24, 0],
  [24_482, 12, 1],
  [120_000, 6, 0],
  [150_000, 6, 3_280],
  [500_000, 0, 0],
  [500_000, -12, 0],
])('wages of %d with full retirement %d months on', (wages, monthsToFra, excess) => {
  // Counted from January 2026. At 12 or more, half the wages above the lower limit count; from 1
  // to 11, a third of the prorated wages above the higher one. For 150,000 and 6 months: (75,000 -
  // 65,160) / 3 = 3,280.
  const fraMonthIndex = 2026 * 12 + monthsToFra;
  expect(excessEarnings({ wages, fraMonthIndex, year: 2026, ...limits })).toBe(excess);
});

/**
 * Lies after the tested year, so full retirement ends no charge unless a test passes its own
 * people.
 */
const fraMonthIndex = 2030 * 12;
const ownOnly: EarningsTestDue = {
  own: 1_000,
  auxiliary: 0,
  auxiliaryWorkerId: null,
  ownEntitled: true,
  auxiliaryEntitled: false,
  ownInReductionPeriod: true,
  auxiliaryInReductionPeriod: false,
};
/**
 * The own benefit stays entitled but is 0, so nothing can be taken from it and it earns no credit.
 */
const spouseOfWorker: EarningsTestDue = {
  ...ownOnly,
  own: 0,
  auxiliary: 1_000,
  auxiliaryWorkerId: 'worker',
  auxiliaryEntitled: true,
  auxiliaryInReductionPeriod: true,
};

/**
 * The key order of `excessOf` becomes the order of the people. Fields in `input` replace the
 * defaults, including those built from the first two arguments.
 */
function testYear(
  excessOf: Record<string, number>,
  dues: Record<string, EarningsTestDue>,
  input: Partial<EarningsTestInput> = {},
) {
  const credits: string[] = [];
  const result = earningsTestYear({
    year: 2026,
    people: Object.entries(excessOf).map(([id, excess]) => ({ id, excess, fraMonthIndex })),
    workerId: null,
    due: () => new Map(Object.entries(dues)),
    credit: (month, id, benefit) => credits.push(`${month} ${id} ${benefit}`),
    ...input,
  });
  // Shares are divided in floating point, so amounts are compared in whole cents.
  const paid = (id: string) =>
    result.paidByMonth.get(id)?.map((amount) => Math.round(amount * 100) / 100);
  return { ...result, credits, paid };
}

test('the excess takes whole months from January and the rest from one more', () => {
  const { paid, credits, withheldByPerson, excessChargedByPerson } = testYear(
    { worker: 2_760 },
    { worker: ownOnly },
  );
  expect(paid('worker')).toEqual([0, 0, 240, ...Array(9).fill(1_000)]);
  // March is credited like a full month, although only 760 of its 1,000 is withheld.
  expect(credits).toEqual(['0 worker own', '1 worker own', '2 worker own']);
  expect(withheldByPerson.get('worker')).toBe(2_760);
  expect(excessChargedByPerson.get('worker')).toBe(2_760);
});

test("a worker's excess is shared with the spouse who draws on the record", () => {
  const { paid, credits } = testYear(
    { worker: 2_400, spouse: 0 },
    { worker: { ...ownOnly, own: 2_000 }, spouse: spouseOfWorker },
    { workerId: 'worker' },
  );
  // 600 of 3,000 are left to pay, two thirds of them to the worker.
  expect(paid('worker')?.slice(0, 2)).toEqual([400, 2_000]);
  expect(paid('spouse')?.slice(0, 2)).toEqual([200, 1_000]);
  expect(credits).toEqual(['0 worker own', '0 spouse auxiliary']);
});

test("a benefit on another's record is not charged with the worker's excess", () => {
  const { paid, credits } = testYear(
    { worker: 600, spouse: 0 },
    { worker: ownOnly, spouse: { ...spouseOfWorker, auxiliaryWorkerId: null } },
    { workerId: 'worker' },
  );
  expect([paid('worker')?.[0], paid('spouse')?.[0]]).toEqual([400, 1_000]);
  expect(credits).toEqual(['0 worker own']);
});

// The charge leaves 1,500 of 2,100. A third would be 500, more than the 100 due, so the spouse
// keeps 100 and the worker gets the other 1,400.
test('a small spousal benefit stays whole and still earns its credit', () => {
  const { paid, credits } = testYear(
    { worker: 600, spouse: 0 },
    { worker: { ...ownOnly, own: 2_000 }, spouse: { ...spouseOfWorker, auxiliary: 100 } },
    { workerId: 'worker' },
  );
  expect(paid('spouse')?.[0]).toBe(100);
  expect(paid('worker')?.[0]).toBe(1_400);
  expect(credits).toEqual(['0 worker own', '0 spouse auxiliary']);
});

// The spouse is listed first on purpose: the worker must still be charged first. That leaves the
// spouse 200 in January, which the spouse's own excess takes; the other 300 comes out of February.
test("a spouse's own excess is charged after the worker's, on what is left", () => {
  const { paid, excessChargedByPerson } = testYear(
    { spouse: 500, worker: 2_400 },
    { spouse: spouseOfWorker, worker: { ...ownOnly, own: 2_000 } },
    { workerId: 'worker' },
  );
  expect(paid('spouse')?.slice(0, 3)).toEqual([0, 700, 1_000]);
  expect(excessChargedByPerson.get('spouse')).toBeCloseTo(500, 9);
});

// Of the 400, 100 falls on the own benefit and 300 on the auxiliary one, as 300 is to 900.
test('a charge falls on both benefits of a person in proportion', () => {
  const due = { ...spouseOfWorker, own: 300, auxiliary: 900, auxiliaryWorkerId: null };
  const { credits, paid } = testYear({ widow: 400 }, { widow: due });
  expect(paid('widow')?.[0]).toBe(800);
  expect(credits).toEqual(['0 widow own', '0 widow auxiliary']);

  // Full retirement age can be lower for a survivor's benefit. Months withheld after it are not
  // credited.
  const unreduced = { ...due, auxiliaryInReductionPeriod: false };
  expect(testYear({ widow: 400 }, { widow: unreduced }).credits).toEqual(['0 widow own']);
});

test('what is not claimed is paid whole, and so is everything from full retirement on', () => {
  const unclaimed = { ...ownOnly, ownEntitled: false };
  expect(testYear({ worker: 5_000 }, { worker: unclaimed })).toMatchObject({
    credits: [],
    withheldByPerson: new Map(),
  });
  // Full retirement comes in March, so the 3,000 of excess still left after February is never
  // charged.
  const reached = [{ id: 'worker', excess: 5_000, fraMonthIndex: 2026 * 12 + 2 }];
  const { paid } = testYear({ worker: 5_000 }, { worker: ownOnly }, { people: reached });
  expect(paid('worker')).toEqual([0, 0, ...Array(10).fill(1_000)]);
});

test('credits of a month are known before the next is asked for', () => {
  const log: string[] = [];
  testYear(
    { worker: 1_500 },
    {},
    {
      // Only the first three requests are logged, but every credit is, so a credit after February
      // would show up.
      due: (month) => {
        if (month < 3) log.push(`due ${month}`);
        return new Map([['worker', ownOnly]]);
      },
      credit: (month) => log.push(`credit ${month}`),
    },
  );
  expect(log).toEqual(['due 0', 'credit 0', 'due 1', 'credit 1', 'due 2']);
});
