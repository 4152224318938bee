/*
 * Pins the exact text of the version line. The federal and state years differ, so that mixing them
 * up would fail.
 */
import { expect, test } from 'vitest';
import { versionStampLine } from './versionStamps.ts';

test('names each version, and the years of the law', () => {
  const lawPack = { federalPackYear: 2026, statePackYear: 2025, dataAsOf: 'June 2026' };
  const versions = { appVersion: '1.2.3', engineVersion: '0.6.0', plannerUiVersion: '1.2.0' };
  expect(versionStampLine({ ...versions, lawPack })).toBe(
    'app 1.2.3 · engine 0.6.0 · planner-ui 1.2.0 · law 2026/2025 (June 2026)',
  );
});
