/*
 * Plays the part of a window that scans households, for tests that need a finished scan session.
 * The session is created and then claimed, and the run token from the claim goes with each result
 * and with the completion. `made` throws at the first refusal, so a session is returned only if
 * every step was accepted.
 */
import type { ScanSession } from '#archive-parser/records/monitoring/scanRecords.ts';
import { screenPlanDocument } from '#engine/insights/screenPlan.ts';
import { ENGINE_VERSION } from '#engine/version.ts';
import type { LibraryStore } from '../libraryStore.ts';
import { made } from './adoptedRun.ts';

/** The result that a window sends after scanning a household. `changes` replace its members. */
export function scanResult(clientId: string, changes: object = {}): object {
  // `changes` is spread last, so a caller can replace one member and keep a complete result.
  return {
    clientId,
    planId: 'plan',
    planSchemaVersion: 7,
    planUpdatedAtIso: '2026-01-01T00:00:00.000Z',
    planDocumentSha256: `sha256:${'0'.repeat(64)}`,
    engineVersion: ENGINE_VERSION,
    projectionStartYear: 2026,
    status: 'ok',
    cards: [],
    screenedAtIso: '2026-01-01T00:00:00.000Z',
    ...changes,
  };
}

/** Scans the newest plans of these clients with all detectors. */
export function scanClients(store: LibraryStore, clientIds: readonly string[]): ScanSession {
  const { id } = made(store.createScanSession(clientIds));
  const { runToken } = made(store.claimScanSession(id));
  for (const clientId of clientIds) {
    const plan = made(store.loadPlanSnapshotForScan(clientId));
    const screening = screenPlanDocument(plan.document, store.now());
    if (!screening.ok) throw new Error(screening.error);
    // These members come from the snapshot that was screened, so the result names that very plan.
    // `projectionStartYear` stays 2026 unless the screening brings its own.
    const result = scanResult(clientId, {
      planId: plan.planId,
      planSchemaVersion: plan.schemaVersion,
      planUpdatedAtIso: plan.updatedAtIso,
      planDocumentSha256: plan.sha256,
      screenedAtIso: store.now().toISOString(),
      ...screening,
    });
    made(store.recordScanEntry(id, runToken, result));
  }
  return made(store.completeScanSession(id, runToken, 'completed'));
}
