/*
 * Checks that the guards open no dialog during the lock, and that a confirming answer turns into
 * the canceled one if the windows are locked when it arrives. The lock is module state shared by
 * these tests, so it is released after each of them.
 */
import { afterEach, expect, test, vi } from 'vitest';
import {
  guardMessageBox,
  guardOpenDialog,
  guardSaveDialog,
  setInactivityLocked,
} from './dialogGuard.ts';

afterEach(() => setInactivityLocked(false));

const chosen = { canceled: false, filePaths: ['/a.json'] };

test('no dialog shows while the windows are locked', async () => {
  setInactivityLocked(true);
  const run = vi.fn();
  expect(await guardOpenDialog(run)).toEqual({ canceled: true, filePaths: [] });
  expect(await guardSaveDialog(run)).toEqual({ canceled: true });
  expect(await guardMessageBox(run, 2)).toEqual({ response: 2 });
  expect(run).not.toHaveBeenCalled();
});

test.each([
  { changes: [true], isVoid: true },
  { changes: [true, false], isVoid: false },
  { changes: [true, false, true], isVoid: true },
])('a choice made after the lock went $changes is void: $isVoid', async ({ changes, isVoid }) => {
  // A guard reads the lock as soon as it is called, so the lock is released here, while the
  // argument is still being built. The guard called before may have left it on.
  const lockMeanwhile = <Answer>(answer: Answer) => {
    setInactivityLocked(false);
    return async () => {
      // With true and then false, the generation has gone up by one but the windows end unlocked,
      // so the answer stands.
      for (const locked of changes) setInactivityLocked(locked);
      return answer;
    };
  };
  const canceled = { canceled: true };
  const saved = { canceled: false, filePath: '/a.json' };
  expect(await guardOpenDialog(lockMeanwhile(chosen))).toEqual(
    isVoid ? { ...canceled, filePaths: [] } : chosen,
  );
  expect(await guardSaveDialog(lockMeanwhile(saved))).toEqual(isVoid ? canceled : saved);
  expect(await guardMessageBox(lockMeanwhile({ response: 0 }), 1)).toEqual({
    response: isVoid ? 1 : 0,
  });
});
