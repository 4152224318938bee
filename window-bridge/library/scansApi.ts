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

/** Looks through the newest plans of many households. The window screens them, and reports each. */
export const scanChannels = {
  /** Without their entries, the newest first. */
  list: libraryRead('desktop:scans:list').answers<readonly ScanSession[]>(),
  load: libraryRead('desktop:scans:load', id).answers<ScanSession>(),
  /** The newest plan of a client. One that cannot be read is told with what is known of it. */
  loadPlanSnapshotForScan: libraryRead('desktop:scans:load-plan-snapshot', id).answers<
    ScanPlanSnapshot,
    UnreadableScanPlan
  >(),
  /** Of these clients, in this order. */
  create: libraryWrite('desktop:scans:create', z.array(id)).answers<ScanSession>(),
  /** Gives the right to report. Whoever had it before has it no more. */
  claim: libraryWrite('desktop:scans:claim', id).answers<{
    readonly session: ScanSession;
    readonly runToken: string;
  }>(),
  /** What a household's screening gave; with its findings, which join the review queue. */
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
  /** Refused while any of its findings is open or in review, or the draft of a review stands on it. */
  delete: libraryWrite('desktop:scans:delete', id).answers<null>(),
};
