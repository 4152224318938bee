import { expect, test } from 'vitest';
import { displayChangedPath, formatDate } from './baselineTexts.ts';

test.each([
  ['/household/state', 'household › state'],
  ['/accounts/0/name~1code', 'accounts › 0 › name/code'],
  // "~1" must be replaced before "~0", otherwise an escaped "~1" would become a slash.
  ['/assumptions/a~01b', 'assumptions › a~1b'],
])('%s is shown as %s', (path, words) => {
  expect(displayChangedPath(path)).toBe(words);
});

test('a day that cannot be read is told as such', () => {
  expect(formatDate('soon')).toBe('Unknown date');
});
