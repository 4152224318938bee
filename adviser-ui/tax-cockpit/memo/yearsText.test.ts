import { expect, test } from 'vitest';
import { yearsText } from './yearsText.ts';

test.each([
  [[2026], '2026'],
  [[2029, 2027, 2028, 2027], '2027 to 2029'],
  [[2026, 2028, 2029, 2035], '2026, 2028 to 2029, 2035'],
])('%s is %s', (years, text) => {
  expect(yearsText(years)).toBe(text);
});
