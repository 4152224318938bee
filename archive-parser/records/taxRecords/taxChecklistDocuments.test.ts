import { expect, test } from 'vitest';
import { objectivePolicies } from '#engine/decisions/objectivePolicies.ts';

// Checklists repeat these labels and are refused where they differ: one that was released stays.
test('an aim is called what stored checklists call it', () => {
  const labels = Object.values(objectivePolicies).map(({ id, label }) => [id, label]);
  expect(Object.fromEntries(labels)).toEqual({
    'max-after-tax-estate': 'Maximize after-tax estate',
    'max-spending-durability': 'Maximize spending durability',
    'min-lifetime-tax-estate-floor': 'Minimize lifetime tax (estate floor)',
    'protect-survivor-liquidity': 'Protect survivor liquidity',
    'bridge-durability': 'Improve bridge durability',
    'max-sustainable-spending': 'Maximize sustainable spending',
    'max-downside-resilience': 'Maximize downside resilience',
  });
});
