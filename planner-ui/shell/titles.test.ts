/*
 * Checks how an address is turned into a window title and into a plan's id, against a short list
 * of pages.
 */
import { expect, test } from 'vitest';
import { documentTitleFor, planIdFromPathname } from './titles.ts';

const pages = (
  [
    ['/', 'Client library'],
    ['/intake', 'Client intake'],
    ['/intake/migrations/:batchId?', 'Migration service'],
    ['/meeting/client/:clientId', 'Meeting workspace'],
    ['/learn/*', 'Learn'],
  ] as const
).map(([address, title]) => ({ address, title }));

// “/intake/migrations/b7” lies under both “/intake” and “/intake/migrations”, and the longer root
// must win. “/nowhere” gets the bare product name, because “/” does not count as a page above it.
test.each([
  ['/', 'Client library · Corvanta Kestrix'],
  ['/learn/glossary', 'Learn · Corvanta Kestrix'],
  ['/intake/migrations/b7', 'Migration service · Corvanta Kestrix'],
  ['/intake/s1', 'Client intake · Corvanta Kestrix'],
  ['/meeting/client/c1', 'Meeting workspace · Corvanta Kestrix'],
  ['/nowhere', 'Corvanta Kestrix'],
  ['/plan/p1/results', null],
])('calls the window at %s “%s”', (path, title) => {
  expect(documentTitleFor(path, pages)).toBe(title);
});

test('finds the plan that an address is about', () => {
  expect(['/plan/p1/results', '/plan/', '/settings'].map(planIdFromPathname)).toEqual([
    'p1',
    null,
    null,
  ]);
});
