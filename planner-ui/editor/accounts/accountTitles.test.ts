import { expect, test } from 'vitest';
import { exampleCouple } from '../../examples/households/exampleCouple.ts';
import { isOrdinarySavings } from './accountKinds.ts';
import { accountOptions } from './accountTitles.ts';

test('tells accounts of one name apart, also where they are of several types', () => {
  const accounts = exampleCouple.build().accounts.map((account) => ({ ...account, name: 'Joint' }));
  const labels = accountOptions(accounts, isOrdinarySavings).map(({ label }) => label);
  expect(new Set(labels).size).toBe(labels.length);
  expect(labels).toContain('Joint, Cash');
});
