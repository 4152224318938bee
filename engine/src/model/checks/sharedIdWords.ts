/*
 * Puts into words which accounts share an id and which of them should get a new one. Both
 * functions take just the types of the rows, and neither looks at the plan.
 */
import type { Account } from '../accounts.ts';

type AccountType = Account['type'];

/**
 * The order of this table is the order in the sentence, whatever the order of the rows.
 */
const SHARED_ID_ACCOUNT_NOUNS: readonly (readonly [AccountType, one: string, several: string])[] = [
  ['cash', 'a cash account', 'cash accounts'],
  ['taxable', 'a taxable account', 'taxable accounts'],
  ['equityComp', 'an equity compensation account', 'equity compensation accounts'],
  ['traditional', 'a traditional account', 'traditional accounts'],
  ['roth', 'a Roth account', 'Roth accounts'],
  ['hsa', 'an HSA', 'HSAs'],
  ['property', 'a property', 'properties'],
  ['debt', 'a debt', 'debts'],
];

/**
 * Starts at 2 because a single row takes the phrase with its article; counts above 5 are written
 * as digits.
 */
const COUNT_WORDS: Readonly<Record<number, string>> = {
  2: 'two',
  3: 'three',
  4: 'four',
  5: 'five',
};

/** "a cash account and two debts" */
export function describeSharedIdRows(types: readonly AccountType[]): string {
  const parts = SHARED_ID_ACCOUNT_NOUNS.flatMap(([type, one, several]) => {
    const count = types.filter((candidate) => candidate === type).length;
    if (count === 0) return [];
    return count === 1 ? one : `${COUNT_WORDS[count] ?? count} ${several}`;
  });
  // Taking the last part off leaves the ones to be joined by commas. For equityComp, hsa and debt,
  // two remain before "and a debt". An empty list of types gives an empty string.
  const last = parts.pop() ?? '';
  return parts.length === 0 ? last : `${parts.join(', ')} and ${last}`;
}

/** Advice on which of the rows should get a new id. */
export function sharedIdRemedy(types: readonly AccountType[]): string {
  // Properties and debts are the rows asked to change when other accounts share their id.
  const values = types.filter((type) => type === 'property' || type === 'debt');
  if (values.length === types.length) return 'give each its own id';
  if (values.length === 1) return `give the ${values[0]} its own id`;
  // Two debts beside a cash account give "give each debt its own id", while a property and a debt
  // together need both words.
  return new Set(values).size === 1
    ? `give each ${values[0]} its own id`
    : 'give each property and debt its own id';
}
