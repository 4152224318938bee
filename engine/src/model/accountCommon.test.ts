/*
 * Parses allocation policies and a contribution phase to pin down the defaults that are filled in,
 * how far weights may miss 100%, and where an issue is reported.
 */
import { describe, expect, it, test } from 'vitest';
import { assetAllocationPolicySchema, contributionPhaseSchema } from './accountCommon.ts';
import { planIssueText } from './planIssue.ts';

describe('an allocation policy', () => {
  const issues = (policy: unknown) =>
    assetAllocationPolicySchema.safeParse(policy).error?.issues.map(planIssueText);

  it('fills in the classes that it does not name, and yearly rebalancing', () => {
    // These add up to 99.5, the lowest sum that is still accepted.
    const weights = { usStocks: 60, bonds: 39.5 };
    expect(assetAllocationPolicySchema.parse({ mode: 'static', weights })).toEqual({
      mode: 'static',
      rebalancing: 'annual',
      weights: { usStocks: 60, intlStocks: 0, bonds: 39.5, cash: 0 },
    });
  });

  it('accepts weights that miss a whole by just half a percent, however their sum is rounded', () => {
    // The decimals add up to 100.5, but a sum in binary floating point can land slightly beside
    // it.
    const weights = { usStocks: 0, intlStocks: 0.7, bonds: 88.4, cash: 11.4 };
    expect(issues({ mode: 'static', weights })).toBeUndefined();
  });

  // The sums 99.4 and 100.6 lie just beyond the tolerance, and without any weights the sum is 0.
  it.each([[{ usStocks: 60, bonds: 39.4 }], [{ usStocks: 60, bonds: 40, cash: 0.6 }], [{}]])(
    'refuses weights that are not a whole: %j',
    (weights) => {
      expect(issues({ mode: 'staged', stages: [{ fromYear: 2035, weights }] })).toEqual([
        'stages.0.weights: allocation weights must sum to 100%',
      ]);
    },
  );

  it('refuses an unknown mode and an empty list of targets', () => {
    // With an unknown mode, the mode is the only thing reported.
    expect(issues({ mode: 'glide', weights: { cash: 100 } })).toEqual(['mode: Invalid input']);
    expect(issues({ mode: 'custom', targets: [] })).toHaveLength(1);
  });
});

test('a contribution phase is open at both ends and keeps pace with inflation, unless it says otherwise', () => {
  expect(contributionPhaseSchema.parse({ annualAmount: 7000 })).toEqual({
    annualAmount: 7000,
    fromAge: null,
    toAge: null,
    escalationPct: 0,
  });
});
