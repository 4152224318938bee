import { expect, test } from 'vitest';
import { EXAMPLE_FIXED_YEAR } from '#engine/projection/projectionStartYear.ts';
import {
  glidepathAllocation,
  staticAllocationControl,
} from '../../../examples/households/glidepathAllocation.ts';
import { compareInSharedMarkets } from './sharedMarkets.ts';

test('markets vary for a scenario that alone holds asset classes', async () => {
  const risk = await compareInSharedMarkets(
    staticAllocationControl.build(),
    glidepathAllocation.build(),
    EXAMPLE_FIXED_YEAR,
    { signal: new AbortController().signal, onProgress: () => {} },
  );
  const [poor = 0, good = 0] = [risk?.estateP10.proposal, risk?.estateP90.proposal];
  expect(good).toBeGreaterThan(2 * poor);
});
