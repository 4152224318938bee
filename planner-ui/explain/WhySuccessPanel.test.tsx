import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { RETIRED_HOUSEHOLDS } from '#engine/projection/testing/retiredHouseholds.ts';
import { openPlan } from '../workspace/testing/openPlan.tsx';
import { WhySuccessPanel } from './WhySuccessPanel.tsx';

const summary = {
  successRate: 0.994,
  pathCount: 10_000,
  lastingPathCount: 9_940,
  downsideRisk: { failingPathCount: 60 },
  depletionYearCounts: [
    { year: 2040, count: 20 },
    { year: 2051, count: 40 },
  ],
  medianFirstDepletionYear: 2051,
  fan: [{ year: 2026, p10: 12_000, p50: 2_000_000 }],
} as unknown as Parameters<typeof WhySuccessPanel>[0]['summary'];

const texts = () => page.getByRole('group').element().textContent;

test('tells a success rate in the figures of its run', async () => {
  await openPlan(
    RETIRED_HOUSEHOLDS.single,
    <WhySuccessPanel summary={summary} modelLabel="Calm" seed={7} />,
  );
  await userEvent.click(page.getByText('Why this number?'));
  expect(texts()).toMatch(/99% means .* in 9,940 of the 10,000 .* \(60 depleted early\)/);
  expect(texts()).toMatch(/the Calm model \(seed 7, .* about ±0\.5 points/);
  expect(texts()).toMatch(
    /between 2040 and 2051 \(median 2051\)\. .* by 2026, the worst 10% of paths hold \$12k versus a median of \$2\.00M\./,
  );
});

test('has no years to tell of where no path failed', async () => {
  const lasting = { ...summary, downsideRisk: { ...summary.downsideRisk, failingPathCount: 0 } };
  await openPlan(
    RETIRED_HOUSEHOLDS.single,
    <WhySuccessPanel summary={lasting} modelLabel="Calm" seed={7} />,
  );
  expect(texts()).toMatch(/No simulated path depleted\. .* by 2026,/);
});
