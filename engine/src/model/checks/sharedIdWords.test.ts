/*
 * Pins the two phrases made for rows that share an id, the description and the remedy, for one
 * list of account types per case.
 */
import { expect, it } from 'vitest';
import type { Account } from '../accounts.ts';
import { describeSharedIdRows, sharedIdRemedy } from './sharedIdWords.ts';

/**
 * The const assertion keeps the literal type, which a plain string would lose, so that the result
 * fits Account['type'][].
 */
const debts = (count: number) => Array.from({ length: count }, () => 'debt' as const);

// The cases with five and six debts stand on either side of the switch from number words to
// digits. Property before cash shows that the order of the input does not matter.
it.each<[types: Account['type'][], description: string, remedy: string]>([
  [['property', 'cash'], 'a cash account and a property', 'give the property its own id'],
  [['property', 'property'], 'two properties', 'give each its own id'],
  [['property', 'debt'], 'a property and a debt', 'give each its own id'],
  [
    ['hsa', 'equityComp', 'debt'],
    'an equity compensation account, an HSA and a debt',
    'give the debt its own id',
  ],
  [['cash', ...debts(5)], 'a cash account and five debts', 'give each debt its own id'],
  [['cash', ...debts(6)], 'a cash account and 6 debts', 'give each debt its own id'],
  [
    ['roth', 'property', 'debt'],
    'a Roth account, a property and a debt',
    'give each property and debt its own id',
  ],
])('%j', (types, description, remedy) => {
  expect([describeSharedIdRows(types), sharedIdRemedy(types)]).toEqual([description, remedy]);
});
