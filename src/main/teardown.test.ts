/*
 * Checks order, failures and late registration in a single test, because the steps and the flag
 * that they have run are module state without a reset.
 */
import { expect, test } from 'vitest';
import { registerTeardown, runTeardown } from './teardown.ts';

test('closes everything once, the newest first, whatever fails on the way', () => {
  const ran: unknown[] = [];
  registerTeardown('library-store', () => ran.push('library-store'));
  registerTeardown('inactivity-lock', () => {
    throw new Error('stuck');
  });
  registerTeardown('active-plan-bridge', () => ran.push('active-plan-bridge'));
  // The log throws as well, and `library-store` must still be closed after that.
  runTeardown((event, detail) => {
    ran.push(event, detail);
    throw new Error('disk full');
  });
  registerTeardown('sensitive-clipboard', () => ran.push('too late'));
  runTeardown();
  expect(ran).toEqual([
    'active-plan-bridge',
    'teardown-failed',
    { name: 'inactivity-lock' },
    'library-store',
  ]);
});
