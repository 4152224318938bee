/*
 * Checks that a header can be read from a document whatever its version, and that a bad one is
 * refused with an issue for each wrong member.
 */
import { expect, test } from 'vitest';
import { readPlanHeader } from './planHeader.ts';

test('a document of any version says what it is', () => {
  // The `people` member has no sensible shape, yet it neither causes an issue nor shows up in the
  // header.
  const document = { name: 'Ann and Ben', schemaVersion: 3, id: 'plan-1', people: 'elsewhere' };
  expect(readPlanHeader(document)).toEqual({
    ok: true,
    header: { schemaVersion: 3, id: 'plan-1', name: 'Ann and Ben' },
  });
});

test.each([
  [
    { schemaVersion: 0, id: '', name: 1 },
    [
      'schemaVersion: Too small: expected number to be >=1',
      'id: Too small: expected string to have >=1 characters',
      'name: Invalid input: expected string, received number',
    ],
  ],
  [{ schemaVersion: 6.5, id: 'a', name: 'b' }, ['schemaVersion: Must be a whole number']],
  [null, ['(root): Invalid input: expected object, received null']],
])('%j is no plan document', (value, issues) => {
  expect(readPlanHeader(value)).toEqual({ ok: false, issues });
});
