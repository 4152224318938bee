/*
 * Checks how a request path is sorted into a build file, a page route or a forbidden path.
 */
import { expect, test } from 'vitest';
import { resolvePlannerRequest } from './resolveRequest.ts';

// A trailing slash makes `/plan/v1.2/` a route, whereas the dot makes `/plan/v1.2` a file. The
// last two rows cannot be decoded: a lone percent sign, and a byte that is not UTF-8.
test.each([
  ['/', 'spa-fallback'],
  ['', 'spa-fallback'],
  ['/plan/abc/results', 'spa-fallback'],
  ['/plan/v1.2/', 'spa-fallback'],
  ['/plan/v1.2', 'file plan/v1.2'],
  ['//assets/index-1.js', 'file assets/index-1.js'],
  ['/assets%2Findex.js', 'file assets/index.js'],
  ['/..%2Fpackage.json', 'forbidden'],
  ['/%2e%2e/package.json', 'forbidden'],
  ['/a%5Cb.js', 'forbidden'],
  ['/a%00.js', 'forbidden'],
  ['/a%.js', 'forbidden'],
  ['/a%ff.js', 'forbidden'],
])('%s means %s', (pathname, meaning) => {
  const resolution = resolvePlannerRequest(pathname);
  const file = resolution.kind === 'file' ? ` ${resolution.relPath}` : '';
  expect(`${resolution.kind}${file}`).toBe(meaning);
});
