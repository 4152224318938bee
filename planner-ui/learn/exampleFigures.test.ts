import { expect, test } from 'vitest';
import type { Plan } from '#engine/model/plan.ts';
import { moneyLasts } from '#engine/projection/moneyLasts.ts';
import { EXAMPLE_FIXED_YEAR } from '#engine/projection/projectionStartYear.ts';
import { type PlanProjection, projectPlan } from '#engine/projection/projectPlan.ts';
import { withoutRothConversions } from '#engine/projection/summary.ts';
import { taxAndPenalties } from '#engine/projection/yearFigures.ts';
import type { YearResult } from '#engine/projection/yearResult.ts';
import { applyScenarioPatch } from '#engine/scenarios/patch.ts';
import { moneyLastsValue } from '#report-model/moneyLastsValue.ts';
import type { ExampleEntry } from '../examples/exampleEntry.ts';
import { EXAMPLE_PLANS } from '../examples/examplePlans.ts';
import { QUOTED_YEARS } from './quotedYears.ts';

test('articles quote what the example plans come to', async () => {
  const figures = Object.fromEntries(EXAMPLE_PLANS.map((example) => [example.id, of(example)]));
  // Once a figure has changed for a good reason, `npx vitest run exampleFigures -u` renews the
  // file. Then read the articles that quote the figure again: what they call less may now be more.
  await expect(`${JSON.stringify(figures, null, 2)}\n`).toMatchFileSnapshot('exampleFigures.json');
});

function of({ id, build }: ExampleEntry) {
  const plan = build();
  const years = QUOTED_YEARS[id] ?? [];
  const variants = plan.scenarios.map((scenario) => {
    const applied = applyScenarioPatch(plan, scenario.patch);
    if (!applied.ok) throw new Error(applied.issues.join('; '));
    return [scenario.id.slice(`${id}--`.length), applied.plan] as const;
  });
  if (plan.strategies.rothConversion.mode !== 'none') {
    variants.push(['without-conversions', withoutRothConversions(plan)]);
  }
  return {
    ...figuresOf(plan, years),
    variants: Object.fromEntries(
      variants.map(([key, variant]) => [key, figuresOf(variant, years)]),
    ),
  };
}

/** Amounts are in nominal dollars, unless their name says otherwise. */
function figuresOf(plan: Plan, quotedYears: readonly number[]) {
  const { result, summary, startYear, deflate } = projectPlan(plan, {
    startYear: EXAMPLE_FIXED_YEAR,
  });
  const { endYear, years } = result;
  const quoted = years.filter(({ year }) => quotedYears.includes(year));
  return {
    moneyLasts: moneyLastsValue(moneyLasts(result), startYear),
    endYear,
    endingNetWorth: Math.round(summary.endingNetWorth),
    endingNetWorthToday: Math.round(deflate(endYear, summary.endingNetWorth)),
    afterTaxEstate: Math.round(summary.endingAfterTaxEstate),
    afterTaxEstateToday: Math.round(deflate(endYear, summary.endingAfterTaxEstate)),
    lifetimeTax: Math.round(summary.lifetimeTaxesAndPenalties),
    lifetimePenalties: Math.round(years.reduce((sum, { penalties }) => sum + penalties, 0)),
    rothConverted: Math.round(summary.lifetimeRothConversions),
    years: Object.fromEntries(quoted.map((year) => [year.year, yearFigures(year, deflate)])),
  };
}

/** Amounts are in the dollars of the year, unless their name says otherwise. */
function yearFigures(year: YearResult, deflate: PlanProjection['deflate']) {
  const amounts = {
    income: year.incomes.total,
    socialSecurity: year.incomes.socialSecurity,
    withdrawals: year.withdrawals.total,
    requiredWithdrawals: year.rmd,
    rothConversion: year.rothConversion,
    magi: year.magi,
    taxAndPenalties: taxAndPenalties(year),
    irmaaSurcharge: year.irmaaSurcharge,
    spending: year.expenses.total,
    savings: year.investableTotal,
    savingsToday: deflate(year.year, year.investableTotal),
    inAccountsToday: deflate(year.year, year.investableTotal - year.unassignedCash),
  };
  return Object.fromEntries(
    Object.entries(amounts).map(([name, amount]) => [name, Math.round(amount)]),
  );
}
