/*
 * Runs one comparison through the workers and again by a direct call, and expects equal results,
 * so distributing the random markets must not change a rate.
 */
import { expect, test } from 'vitest';
import { runRelocationCompareRequest } from '#engine/compare/relocation/workerRequest.ts';
import { buildLognormalModelConfigForPlan } from '#engine/markets/lognormalMarketOfPlan.ts';
import { exampleCouple } from '../examples/households/exampleCouple.ts';
import { runRelocationCompare } from './relocationClient.ts';

test('several workers give the answer that one would', async () => {
  const plan = exampleCouple.build();
  const request = {
    plan,
    candidates: [{ state: 'FL' }, { state: 'CA', moveYear: 2030, moveMonth: 13 }],
    startYear: 2026,
    monteCarlo: { model: buildLognormalModelConfigForPlan(plan, 12), pathCount: 25, seed: 3 },
  };
  const comparison = await runRelocationCompare(request);
  expect(comparison).toEqual(runRelocationCompareRequest(request));
  // The last candidate moves in month 13. The client runs no markets for a home whose plan is
  // null, so that rate stays null.
  expect(comparison.rows.map(({ successRate }) => successRate)).toEqual([
    expect.any(Number),
    expect.any(Number),
    null,
  ]);
});
