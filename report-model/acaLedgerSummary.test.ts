import '#engine/params/testing/lawKnownIn2026.ts';
import { expect, test } from 'vitest';
import { EXAMPLE_FIXED_YEAR } from '#engine/projection/projectionStartYear.ts';
import { projectPlan } from '#engine/projection/projectPlan.ts';
import { exampleOf } from '#planner-ui/examples/testing/exampleOf.ts';
import { acaLedgerSummary } from './acaLedgerSummary.ts';

test('has a row for each year before Medicare, with a credit where one could be priced', () => {
  // The person was born in 1964 and gets Medicare from 2029. The credit's figures are published up
  // to 2027.
  const plan = exampleOf('early-retiree-aca');
  const { result } = projectPlan(plan, { startYear: EXAMPLE_FIXED_YEAR });
  const rows = acaLedgerSummary(result.years);
  expect(rows.map(({ year, readiness }) => [year, readiness])).toEqual([
    [2026, 'actionable'],
    [2027, 'actionable'],
    [2028, 'nonActionable'],
  ]);
  const [priced, , unpriced] = rows;
  expect(priced?.economicNetPremium).toBeCloseTo(12_000 - (priced?.modeledAllowablePtc ?? 0), 6);
  expect(unpriced?.modeledAllowablePtc).toBeNull();
});
