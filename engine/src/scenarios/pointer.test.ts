/*
 * Checks that valid pointers survive decoding and encoding unchanged, and that malformed,
 * dangerous or non-editable paths give null.
 */
import { expect, it } from 'vitest';
import { decodeScenarioPointer, encodeScenarioPointer } from './pointer.ts';

// The order of unescaping matters for ~01: it must become ~1, but replacing ~0 first would go on
// to make it a slash.
it.each([
  ['/accounts', ['accounts']],
  ['/household/state', ['household', 'state']],
  ['/household/a~1b', ['household', 'a/b']],
  ['/household/a~0b', ['household', 'a~b']],
  ['/household/~01', ['household', '~1']],
  ['/accounts/0/balance', ['accounts', '0', 'balance']],
])('reads %s, and writes it again', (path, segments) => {
  expect(decodeScenarioPointer(path)).toEqual(segments);
  expect(encodeScenarioPointer(segments)).toBe(path);
});

it.each([
  '',
  '/',
  'household/state',
  '/household/',
  '//household',
  '/household/a~2b',
  '/household/a~',
  '/household/__proto__/x',
  '/household/toString',
  '/name',
  '/schemaVersion',
  '/stateTaxFacts',
])('refuses "%s"', (path) => {
  expect(decodeScenarioPointer(path)).toBeNull();
});
