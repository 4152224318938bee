import '../params/testing/lawKnownIn2026.ts';
import { expect, test } from 'vitest';
import { projectPlan } from './projectPlan.ts';
import { RETIRED_HOUSEHOLDS } from './testing/retiredHouseholds.ts';

// The estates are in thousands.
test.each([
  ['single', 1_305.5],
  ['couple', 4_096.3],
  ['wealthy', 5_943.6],
] as const)('a %s household that converts nothing leaves %d', (name, estate) => {
  const { summary } = projectPlan(RETIRED_HOUSEHOLDS[name], { startYear: 2026 });
  expect(summary.endingAfterTaxEstate / 1_000).toBeCloseTo(estate, 1);
});
