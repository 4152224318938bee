import { expect, test } from 'vitest';
import { objectivePolicies } from '#engine/decisions/objectivePolicies.ts';

// Stored checklists contain these labels and are refused if they differ. So a label must never
// change once it was released.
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
