import { expect, test } from 'vitest';
import { displayChangedPath, formatDate } from './baselineTexts.ts';

test.each([
  ['/household/state', 'household › state'],
  ['/accounts/0/name~1code', 'accounts › 0 › name/code'],
  // The slash first, or an escaped "~1" would become one.
  ['/assumptions/a~01b', 'assumptions › a~1b'],
])('%s is shown as %s', (path, words) => {
  expect(displayChangedPath(path)).toBe(words);
});

test('a day that cannot be read is told as such', () => {
  expect(formatDate('soon')).toBe('Unknown date');
});
