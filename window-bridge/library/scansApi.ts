import { z } from 'zod';
import type {
  ScanEnding,
  ScanEntryResult,
  ScanPlanSnapshot,
  ScanSession,
  UnreadableScanPlan,
} from '#archive-parser/records/monitoring/scanRecords.ts';
import { libraryRead, libraryWrite, recordInput } from './libraryMethod.ts';

const id = z.string();

/**
 * Fleet scans, which examine the newest plan of each of many households. The window does the work
 * and sends the results.
 */
export const scanChannels = {
  /** Newest first, without the entries of the scans. */
  list: libraryRead('desktop:scans:list').answers<readonly ScanSession[]>(),
  load: libraryRead('desktop:scans:load', id).answers<ScanSession>(),
  /**
   * Returns the newest plan of a client. If it is unreadable, the refusal contains what is known
   * about it.
   */
  loadPlanSnapshotForScan: libraryRead('desktop:scans:load-plan-snapshot', id).answers<
    ScanPlanSnapshot,
    UnreadableScanPlan
  >(),
  /** Creates a scan of these clients, in this order. */
  create: libraryWrite('desktop:scans:create', z.array(id)).answers<ScanSession>(),
  /**
   * Returns a `runToken`, with which results are written into the scan. An earlier token becomes
   * invalid.
   */
  claim: libraryWrite('desktop:scans:claim', id).answers<{
    readonly session: ScanSession;
    readonly runToken: string;
  }>(),
  /** Stores the result for one household, and adds its findings to the review queue. */
  recordEntry: libraryWrite(
    'desktop:scans:record-entry',
    id,
    id,
    recordInput<ScanEntryResult>(),
  ).answers<ScanSession>(),
  complete: libraryWrite(
    'desktop:scans:complete',
    id,
    id,
    recordInput<ScanEnding>(),
  ).answers<ScanSession>(),
  /**
   * Deletes a scan with its findings. Refused while a finding is neither resolved nor dismissed, or
   * a draft of an annual review uses the scan.
   */
  delete: libraryWrite('desktop:scans:delete', id).answers<null>(),
};
