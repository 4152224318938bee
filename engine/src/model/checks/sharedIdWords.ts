import type { Account } from '../accounts.ts';

type AccountType = Account['type'];

const NOUNS: readonly (readonly [type: AccountType, one: string, several: string])[] = [
  ['cash', 'a cash account', 'cash accounts'],
  ['taxable', 'a taxable account', 'taxable accounts'],
  ['equityComp', 'an equity compensation account', 'equity compensation accounts'],
  ['traditional', 'a traditional account', 'traditional accounts'],
  ['roth', 'a Roth account', 'Roth accounts'],
  ['hsa', 'an HSA', 'HSAs'],
  ['property', 'a property', 'properties'],
  ['debt', 'a debt', 'debts'],
];

const COUNTS = ['', '', 'two', 'three', 'four', 'five'];

/** "a cash account and two debts" */
export function describeSharedIdRows(types: readonly AccountType[]): string {
  const parts = NOUNS.flatMap(([type, one, several]) => {
    const count = types.filter((candidate) => candidate === type).length;
    if (count === 0) return [];
    return count === 1 ? one : `${COUNTS[count] ?? count} ${several}`;
  });
  const last = parts.pop() ?? '';
  return parts.length === 0 ? last : `${parts.join(', ')} and ${last}`;
}

/** Which of the rows should take ids of their own, as advice. */
export function sharedIdRemedy(types: readonly AccountType[]): string {
  const owned = types.filter((type) => type === 'property' || type === 'debt');
  if (owned.length === types.length) return 'give each its own id';
  if (owned.length === 1) return `give the ${owned[0]} its own id`;
  return new Set(owned).size === 1
    ? `give each ${owned[0]} its own id`
    : 'give each property and debt its own id';
}
