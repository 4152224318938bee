/*
 * Turns one client id into one storable scan result. The plan is loaded first, then its text goes
 * to the `screenPlan` function that the caller supplies, and the outcome is merged with stamps and
 * plan details. Failures of either step are mapped to a status and an error code instead of being
 * thrown.
 */
import { refuse } from '#archive-parser/records/answers.ts';
import type {
  ScanEntryErrorCode,
  ScanEntryResult,
  ScanPlanAnchor,
} from '#archive-parser/records/monitoring/scanRecords.ts';
import type { PlanScreening } from '#engine/insights/screenPlan.ts';
import { ENGINE_VERSION } from '#engine/version.ts';
import type { DesktopApi } from '#window-bridge/desktopApi.ts';

/** Screens the plan with this text, or rejects. */
type ScreenPlan = (planJson: string) => Promise<PlanScreening>;

/**
 * Screens the newest plan of a client. A failure is returned as a result, too, so that the scan
 * goes on.
 */
export async function screenHousehold(
  clientId: string,
  scans: Pick<DesktopApi['scans'], 'loadPlanSnapshotForScan'>,
  screenPlan: ScreenPlan,
): Promise<ScanEntryResult> {
  // Read once, before the plan is loaded, so both time stamps below describe the start of the
  // screening.
  const now = new Date();
  const stamps = {
    clientId,
    engineVersion: ENGINE_VERSION,
    projectionStartYear: now.getFullYear(),
    screenedAtIso: now.toISOString(),
  };
  // If the call itself fails, only this household fails with it.
  const found = await scans.loadPlanSnapshotForScan(clientId).catch(() => refuse('storage_error'));
  if (!found.ok) {
    // Reasons without a row in `FAILURES` get the general failure: `storage_error`, for example,
    // becomes `screen_failed`. Some refusals carry an anchor, which still tells which plan was
    // meant.
    const failure = FAILURES[found.reason] ?? { status: 'failed', error: 'screen_failed' };
    return { ...stamps, ...planFields('anchor' in found ? found.anchor : null), ...failure };
  }
  // The checksum has to come after the spread, because `planFields` sets that field to an empty
  // string.
  const plan = { ...planFields(found.value), planDocumentSha256: found.value.sha256 };
  try {
    const { ok, ...screening } = await screenPlan(found.value.document);
    return { ...stamps, ...plan, status: ok ? 'ok' : 'failed', ...screening };
  } catch (error) {
    // `AbortSignal.timeout` aborts with a `TimeoutError`, while a cancelled run gives another
    // error and so `screen_failed`. The driver does not store such a failure when its run is
    // ending.
    const isLate = error instanceof DOMException && error.name === 'TimeoutError';
    return { ...stamps, ...plan, status: 'failed', error: isLate ? 'timeout' : 'screen_failed' };
  }
}

interface Failure {
  readonly status: 'failed' | 'corrupted';
  readonly error: ScanEntryErrorCode;
}

const FAILURES: Readonly<Record<string, Failure>> = {
  not_found: { status: 'failed', error: 'no_active_plan' },
  corrupted: { status: 'corrupted', error: 'plan_corrupted' },
};

const planFields = (anchor: ScanPlanAnchor | null) => ({
  planId: anchor?.planId ?? '',
  planSchemaVersion: anchor?.schemaVersion ?? 0,
  planUpdatedAtIso: anchor?.updatedAtIso ?? '',
  planDocumentSha256: '',
});
