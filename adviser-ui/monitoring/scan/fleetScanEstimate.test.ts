/*
 * Runs the estimate against a fake plan loader and checks how many clients it reads. For 60
 * households the minimum of 8 applies, since a tenth would be 6; for 300 the tenth wins, giving
 * 30.
 */
import { expect, test, vi } from 'vitest';
import { answer } from '#archive-parser/records/answers.ts';
import type { DesktopApi } from '#window-bridge/desktopApi.ts';
import { estimateFleetScan } from './fleetScanEstimate.ts';

test.each([
  [0, 0],
  [5, 5],
  [60, 8],
  [300, 30],
])('of %i households, %i are looked at beforehand', async (households, sample) => {
  const plan = { planId: 'plan', schemaVersion: 7, updatedAtIso: '', document: '', sha256: '' };
  // The first reading fails, yet that client still counts towards the sample.
  const load = vi
    .fn<DesktopApi['scans']['loadPlanSnapshotForScan']>()
    .mockRejectedValueOnce(new Error('one of them cannot be read'))
    .mockResolvedValue(answer({ ...plan, sha256: 'sha256:' }));
  const clientIds = Array.from({ length: households }, (_, place) => `client-${place}`);
  const ms = await estimateFleetScan(
    clientIds,
    { loadPlanSnapshotForScan: load },
    new AbortController().signal,
  );
  expect(ms).toBeGreaterThanOrEqual(0);
  // Each call passes one client id, so the set counts distinct clients.
  expect(new Set(load.mock.calls.flat()).size).toBe(sample);
});
