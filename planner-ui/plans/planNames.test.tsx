import { expect, test } from 'vitest';
import {
  duplicateNameDefault,
  duplicateNameFor,
  newPlanName,
  planNameForTitle,
} from './planNames.ts';

test('cuts a name between characters, not inside one', () => {
  const family = '👨‍👩‍👧';
  expect(duplicateNameDefault(`${'a'.repeat(105)} ${family}`)).toBe(`Copy of ${'a'.repeat(105)}`);
  expect(planNameForTitle('a'.repeat(60))).toBe('a'.repeat(60));
  expect(planNameForTitle('a'.repeat(61))).toBe(`${'a'.repeat(60)}…`);
});

test('names a copy as entered, or after its source', () => {
  expect(duplicateNameFor('  What if ', 'Ann')).toBe('What if');
  expect(duplicateNameFor('  ', 'Ann')).toBe('Copy of Ann');
});

test('tells new plans apart', () => {
  expect(newPlanName(['Ann'])).toBe('My plan');
  expect(newPlanName(['My plan 3', 'My plan', 'My plan 2'])).toBe('My plan 4');
});
