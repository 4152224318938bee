/*
 * Checks what an early death of either spouse does to the other's taxes, benefits and Medicare
 * premiums. Most tests run the analysis on a retired couple and compare its rows with the dates of
 * birth, with a projection of their own or with a second analysis of a changed plan. The last
 * tests leave the projection aside and give `leverYears` small handmade results, to see which
 * reason it finds for a year of additional conversions.
 */
import { expect, test } from 'vitest';
import type { Plan } from '../model/planSchema.ts';
import { simulatePlan } from '../projection/simulate/simulatePlan.ts';
import { RETIRED_HOUSEHOLDS } from '../projection/testing/retiredHouseholds.ts';
import { normalizeTaxComputation, taxCalculatorFor } from '../tax/taxCalculator.ts';
import { leverYears } from './conversionLever.ts';
import { survivorTimings, survivorTransitionAnalysis } from './survivorTransition.ts';

const START = 2026;

// Ben is 64, and his planning age is 87. Cleo is 62, and hers is 92.
const couple = RETIRED_HOUSEHOLDS.couple;

/**
 * Without `deathAges`, the analysis uses its own list, from 70 to 90 in steps of five.
 */
const analysed = (plan: Plan, deathAges?: readonly number[]) =>
  survivorTransitionAnalysis(plan, {
    startYear: START,
    taxCalculator: taxCalculatorFor(plan),
    ...(deathAges && { deathAges }),
  });

test('looks at deaths that come earlier than planned and leave somebody behind', () => {
  const agesOf = (plan: Plan, deathAges?: readonly number[]) =>
    survivorTimings(plan, { startYear: START, ...(deathAges && { deathAges }) }).map(
      ({ personId, deathAge }) => `${personId} ${deathAge}`,
    );
  expect(agesOf(couple)).toEqual([
    ...['ben 70', 'ben 75', 'ben 80', 'ben 85'],
    // At 85, Cleo would die in the same year as Ben, and at 90 after him.
    ...['cleo 70', 'cleo 75', 'cleo 80'],
  ]);
  // Both ends of the range are left out. Ben was 63 in 2025, before the start, and 87 is his
  // planned age. Cleo at 86 would die in 2050, a year after Ben.
  expect(agesOf(couple, [63, 64, 86, 87])).toEqual(['ben 64', 'ben 86', 'cleo 63', 'cleo 64']);
  expect(analysed(RETIRED_HOUSEHOLDS.single)).toEqual({
    eligible: false,
    rows: [],
    failedTimings: 0,
  });
});

test('files no return for a household of which nobody is left', () => {
  // The first row is Ben's death at 75 and is skipped. Cleo's falls in 2039, so Ben files alone
  // from 2040 until his own planning age in 2049. The projection runs on to 2056, Cleo's planning
  // year, but those years must not appear in the timeline.
  const [, row] = analysed(couple, [75]).rows;
  expect(row).toMatchObject({ deceasedPersonId: 'cleo', endYear: 2056 });
  expect(row?.filingTimeline.at(-1)).toEqual({ fromYear: 2040, toYear: 2049, status: 'single' });
});

test('tells what the survivor faces, as the projection with that death has it', () => {
  const { rows, failedTimings } = analysed(couple, [75]);
  expect(failedTimings).toBe(0);
  const [row] = rows;
  // Runs the same death outside the analysis, so the amounts expected below come from the
  // projection and not from fixed figures.
  const { years, endYear } = simulatePlan(couple, {
    startYear: START,
    taxCalculator: taxCalculatorFor(couple),
    deathAgeByPersonId: { ben: 75 },
  });
  const inYear = (wanted: number) => years.find(({ year }) => year === wanted);
  expect(row).toMatchObject({
    deceasedPersonId: 'ben',
    deathYear: 2037,
    endYear,
    filingTimeline: [
      { fromYear: 2026, toYear: 2037, status: 'marriedFilingJointly' },
      { fromYear: 2038, toYear: endYear, status: 'single' },
    ],
    lastJointYear: { year: 2037, tax: inYear(2037)?.tax },
    firstSurvivorYear: { year: 2038, tax: inYear(2038)?.tax, filingStatus: 'single' },
    ssBeforeDeath: inYear(2037)?.incomes.socialSecurity,
    ssAfterDeath: inYear(2038)?.incomes.socialSecurity,
    survivorShortfallYears: 0,
  });
  // Ben's last year, 2037, is not counted, because the lowest balance is meant for the years that
  // Cleo spends alone.
  expect(row?.minSurvivorInvestable).toBe(
    Math.min(...years.filter(({ year }) => year > 2037).map((year) => year.investableTotal)),
  );
});

test('relief from the surcharge counts the same whether or not the plan asks for it', () => {
  // Ben's pension ends with his death, but still raises Cleo's Medicare premiums for two more
  // years.
  const rich: Plan = {
    ...couple,
    accounts: [
      ...couple.accounts,
      {
        id: 'pension',
        name: 'Pension',
        type: 'pension',
        ownerPersonId: 'ben',
        annualReturnPct: null,
        startAge: 65,
        monthlyAmount: 25_000,
        colaPct: 2,
        survivorPct: 0,
      },
    ],
  };
  const { healthcare } = rich.expenses;
  const relieved: Plan = {
    ...rich,
    expenses: {
      ...rich.expenses,
      healthcare: { ...healthcare, ssa44: { survivorYears: true, retirementYears: false } },
    },
  };
  // The first row is Ben's death at 80, in 2042, which makes 2043 and 2044 the years of relief.
  const [without] = analysed(rich, [80]).rows;
  const [withRelief] = analysed(relieved, [80]).rows;
  expect(without?.ssa44ReliefYearSavings).toBeGreaterThan(500);
  expect(without?.irmaaYears.map(({ year }) => year)).toEqual([2043, 2044]);
  // The savings compare a run with relief and one without, and both are made whatever the plan
  // asks for.
  expect(withRelief?.ssa44PremiumSavings).toBe(without?.ssa44PremiumSavings);
  // The plan's own choice decides which of the two runs supplies the estate, so here the premiums
  // saved do show. If the row were missing, the infinite fallback would make the comparison fail.
  expect(withRelief?.baseEndingAfterTaxEstate).toBeGreaterThan(
    without?.baseEndingAfterTaxEstate ?? Number.POSITIVE_INFINITY,
  );
});

test('a timing that cannot be projected is counted, and the others stay', () => {
  const priced = taxCalculatorFor(couple);
  const options = { startYear: START, deathAges: [75] };
  const { rows, failedTimings } = survivorTransitionAnalysis(couple, {
    ...options,
    taxCalculator: {
      compute: priced.compute,
      // Replaces the calculator's result for one case only, so that a single projection breaks
      // off. Cleo's death at 75 comes in 2039, and Ben first files as single in 2040.
      computeResult(input) {
        // Of the two deaths, only Ben's leaves a survivor as early as 2038.
        if (input.year === 2038 && input.filingStatus === 'single') throw new Error('no law');
        return normalizeTaxComputation(priced, input);
      },
    },
  });
  expect(failedTimings).toBe(1);
  // Cleo's row must equal the one from an undisturbed analysis, so a failure leaves no trace in
  // the rows after it.
  expect(rows).toEqual([analysed(couple, [75]).rows[1]]);
});

/**
 * The starting point for the cases below, each of which changes only what its reason depends on.
 */
const fill = {
  year: 2030,
  ownTargetPlanDollars: 0,
  fillTargetPlanDollars: 0,
  convertiblePlanDollars: 50_000,
  selected: 'fill',
  suppressedByNamedConversions: false,
  fillNotes: [],
  ledgerNotes: ['ledger'],
} as const;

// `raised` and `short` have the same targets, 1,000 and 2,000, and differ only in what was
// converted: 2,000 reaches the higher target and 900 does not. `no-room` changes nothing and
// converts nothing.
test.each([
  ['named-conversions', { suppressedByNamedConversions: true }, 900],
  ['raised', { ownTargetPlanDollars: 1_000, fillTargetPlanDollars: 2_000 }, 2_000],
  ['covered', { ownTargetPlanDollars: 2_000, fillTargetPlanDollars: 1_500 }, 2_000],
  ['short', { ownTargetPlanDollars: 1_000, fillTargetPlanDollars: 2_000 }, 900],
  ['no-balance', { convertiblePlanDollars: 0 }, 0],
  ['fill-limited', { fillNotes: ['trimmed'] }, 0],
  ['no-room', {}, 0],
] as const)('a year of the lever is %s', (reason, change, rothConversion) => {
  // Holds only the two lists that these cases need, which is why it is cast when it is passed on.
  const result = {
    years: [{ year: 2030, rothConversion }],
    additionalBracketFill: [{ ...fill, ...change }],
  };
  // The notes of the fill are expected ahead of those of the ledger, and only in the one case that
  // has any.
  const notes = reason === 'fill-limited' ? ['trimmed', 'ledger'] : ['ledger'];
  expect(leverYears(result as never)).toEqual([{ year: 2030, reason, notes }]);
});
