/*
 * Checks what a pension's payments are worth today and how that compares with a lump sum. The
 * first cases pin `pensionAnnuityPresentValue` to sums worked out by hand. The later ones trust it
 * and use it to check the inputs that `analyzePensionElections` derives from a plan: ages,
 * discount rate and survivor.
 */
import { expect, test } from 'vitest';
import type { Pension } from '../model/guaranteedIncome.ts';
import type { Plan } from '../model/planSchema.ts';
import { samplePlan } from '../model/testing/samplePlan.ts';
import { analyzePensionElections, pensionAnnuityPresentValue } from './pensionElections.ts';

/**
 * Payments begin in year 1, at 65, and the owner's last is in year 2, at 66. Year 0 pays nothing.
 */
const inputs = {
  monthlyAmount: 100,
  colaPct: 10,
  survivorPct: 50,
  startAge: 65,
  ownerCurrentAge: 64,
  ownerDeathAge: 66,
  discountRatePct: 25,
};

// In year 3 the owner is dead and the survivor is 63, the last age that counts. Two raises make
// 1200 into 1452, and half of that is 726.
test.each<[string, Partial<Parameters<typeof pensionAnnuityPresentValue>[0]>, number]>([
  ['from the start age to the death', {}, 1200 / 1.25 + 1320 / 1.25 ** 2],
  [
    'and then to the survivor',
    { survivor: { currentAge: 60, deathAge: 63 } },
    1200 / 1.25 + 1320 / 1.25 ** 2 + 726 / 1.25 ** 3,
  ],
  ['this year’s in full, with past raises', { ownerCurrentAge: 66 }, 1320],
  [
    'nothing to the survivor of an owner who never drew it',
    { ownerDeathAge: 64, survivor: { currentAge: 60, deathAge: 90 } },
    0,
  ],
  ['nothing without an amount', { monthlyAmount: 0 }, 0],
])('values payments: %s', (_, changes, value) => {
  expect(pensionAnnuityPresentValue({ ...inputs, ...changes })).toBeCloseTo(value, 9);
});

/** Ben's pension with an offer. He is 64 in 2026 and plans to 90. */
function planWithOffer(changes: Partial<Pension> = {}): Plan {
  const plan = samplePlan();
  plan.assumptions.inflationPct = 2.5;
  // `changes` comes last so that a test can replace the offer itself.
  plan.accounts = plan.accounts.map((account) =>
    account.type === 'pension'
      ? { ...account, lumpSumOffer: { amount: 150_000, electionYear: 2027 }, ...changes }
      : account,
  );
  return plan;
}

function analysisOf(plan: Plan) {
  const [analysis] = analyzePensionElections(plan, 2026);
  if (!analysis) throw new Error('The plan has no offer to analyze');
  return analysis;
}

test('holds an offer against the payments to the planning age', () => {
  // Ben's horizon is 90 - 64 = 26 years, which is six tenths of the way from 20 to 30.
  const analysis = analysisOf(planWithOffer());
  // The yield for 26 years, between those for 20 and 30, plus inflation.
  const curveRatePct = 2.54 + 0.19 * 0.6 + 2.5;
  const expected = {
    monthlyAmount: 900,
    colaPct: 0,
    survivorPct: 50,
    startAge: 66,
    ownerCurrentAge: 64,
    survivor: { currentAge: 62, deathAge: 95 },
    ownerDeathAge: 90,
    discountRatePct: curveRatePct,
  };
  expect(analysis).toMatchObject({
    pensionId: 'pension',
    pensionName: 'Ben pension',
    lumpSum: 150_000,
    electionYear: 2027,
    curveRatePct: expect.closeTo(curveRatePct, 9),
    presentValueAtCurveRate: expect.closeTo(pensionAnnuityPresentValue(expected), 6),
    presentValueSingleLife: expect.closeTo(
      pensionAnnuityPresentValue({ ...expected, survivorPct: 0 }),
      6,
    ),
  });
  // The curve rate is 5.154, so one point either side rounds to 4.2 and 6.2. The usual 6 and 7 are
  // appended, not sorted in.
  const { rows, discountRatesPct } = analysis.sensitivity;
  expect(discountRatesPct).toEqual([4.2, 5.2, 6.2, 6, 7]);
  expect(rows.map(({ ownerDeathAge }) => ownerDeathAge)).toEqual([87, 90, 93]);
  const presentValue = pensionAnnuityPresentValue({
    ...expected,
    ownerDeathAge: 93,
    discountRatePct: 6,
  });
  // The last row is death at 93, and the fourth column is the rate of 6.
  expect(rows[2]?.cells[3]).toEqual({
    discountRatePct: 6,
    presentValue,
    ratioToLumpSum: presentValue / 150_000,
  });
});

// Rates that coincide appear once: 5 + 1 is already the usual 6. For 1.2, one point less would be
// 0.2, which is raised to the floor of 0.5.
test.each([
  [5, [4, 5, 6, 7]],
  [6, [5, 6, 7]],
  [1.2, [0.5, 1.2, 2.2, 6, 7]],
])('compares a curve rate of %d%% with rates that differ', (curveRatePct, rates) => {
  const plan = planWithOffer();
  // Inflation is added to the real yield point for point, so shifting it by the difference brings
  // the curve rate to the wanted value.
  plan.assumptions.inflationPct += curveRatePct - analysisOf(plan).curveRatePct;
  expect(analysisOf(plan).sensitivity.discountRatesPct).toEqual(rates);
});

test('takes the shortest yield, and no ages that lie behind, for someone old', () => {
  const plan = planWithOffer();
  // At 93 Ben is past his planning age of 90, so the horizon would be -3 years and is raised to 5.
  // Of the ages 87, 90 and 93 none is above 93, so no row is left.
  for (const person of plan.household.people) person.dob = '1933-12-03';
  const { curveRatePct, sensitivity } = analysisOf(plan);
  expect(curveRatePct).toBeCloseTo(1.93 + 2.5, 9);
  expect(sensitivity.rows).toEqual([]);
});

test('has nothing to say of pensions without an offer or an owner in the household', () => {
  expect(analyzePensionElections(samplePlan(), 2026)).toEqual([]);
  expect(analyzePensionElections(planWithOffer({ ownerPersonId: 'cy' }), 2026)).toEqual([]);
  // An offer of 0 is still an offer and gets an analysis, but its ratio must not be a division by
  // zero.
  const free = { lumpSumOffer: { amount: 0, electionYear: 2027 } };
  const [row] = analysisOf(planWithOffer(free)).sensitivity.rows;
  expect(row?.cells[0]?.ratioToLumpSum).toBe(0);
});

test('adds nothing for a survivor where there is nobody else', () => {
  const plan = planWithOffer();
  plan.household.people = plan.household.people.filter(({ id }) => id === 'ben');
  const { presentValueAtCurveRate, presentValueSingleLife } = analysisOf(plan);
  // With no survivor the 50 percent share is never paid, so both values come from the same sums
  // and match exactly.
  expect(presentValueAtCurveRate).toBe(presentValueSingleLife);
});
