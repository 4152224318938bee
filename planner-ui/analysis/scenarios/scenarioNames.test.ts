import { expect, test } from 'vitest';
import { scenarioPatchSignature, uniqueScenarioName, withDistinctNames } from './scenarioNames.ts';

test.each([
  [[], 'Retire later'],
  [['Retire later (2)'], 'Retire later'],
  [['Retire later', 'Retire later (2)'], 'Retire later (3)'],
])('beside %o it is called "%s"', (taken, name) => {
  expect(uniqueScenarioName('Retire later', taken)).toBe(name);
});

test('rows of one name are told apart, the others stay the same rows', () => {
  const rows = ['Move', 'Sell', 'Move', 'Move (2)', 'Move'].map((name) => ({ name }));
  const distinct = withDistinctNames(rows);
  expect(distinct.map(({ name }) => name)).toEqual([
    'Move',
    'Sell',
    'Move (2)',
    'Move (2) (2)',
    'Move (3)',
  ]);
  expect(distinct[1]).toBe(rows[1]);
});

test('two patches are the same where they make the same edits', () => {
  const patch = (value: object, before = 1) => ({
    title: `from ${before}`,
    operations: [{ op: 'set', path: '/careEvents', before: { value: before }, value: [value] }],
  });
  const signature = scenarioPatchSignature(patch({ id: 'a', startAge: 84, annualCost: 9 }));
  expect(scenarioPatchSignature(patch({ annualCost: 9, startAge: 84, id: 'b' }, 2))).toBe(
    signature,
  );
  expect(scenarioPatchSignature(patch({ id: 'a', startAge: 85, annualCost: 9 }))).not.toBe(
    signature,
  );
  expect(scenarioPatchSignature({ expenses: { baseAnnual: 1 } })).toBe(
    '{"expenses":{"baseAnnual":1}}',
  );
});
