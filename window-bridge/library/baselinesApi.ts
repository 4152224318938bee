import { z } from 'zod';
import type { ImportCounts } from '#archive-parser/records/answers.ts';
import type {
  BaselineComparison,
  BaselineSummary,
  LoadedBaseline,
} from '#archive-parser/records/plans/baselineRules.ts';
import type { PlanSummary } from '#archive-parser/records/plans/planRules.ts';
import { MAX_BASELINE_IMPORT_CHARS } from '#archive-parser/records/recordLimits.ts';
import {
  backupEntries,
  libraryRead,
  libraryWrite,
  optionalText,
  restoredClientIds,
} from './libraryMethod.ts';

const id = z.string().min(1);

/** Baselines: plans preserved as they were at one moment. */
export const baselineChannels = {
  /** Without an id, lists the baselines of all clients. */
  listBaselines: libraryRead('desktop:library:list-baselines', optionalText).gives<
    readonly BaselineSummary[]
  >(),
  loadBaseline: libraryRead('desktop:library:load-baseline', id).answers<LoadedBaseline>(),
  /** Compares a baseline with a plan of the same client. The first id is that of the baseline. */
  compareBaseline: libraryRead(
    'desktop:library:compare-baseline',
    id,
    id,
  ).answers<BaselineComparison>(),
  /** Returns the full records for a backup, without unreadable ones. */
  exportBaselines: libraryRead('desktop:library:export-baselines', optionalText).gives<
    readonly LoadedBaseline[]
  >(),

  /** Stores the last saved text of a plan as a baseline with this name. */
  lockBaseline: libraryWrite(
    'desktop:library:lock-baseline',
    id,
    z.string(),
  ).answers<BaselineSummary>(),
  archiveBaseline: libraryWrite('desktop:library:archive-baseline', id).answers<BaselineSummary>(),
  unarchiveBaseline: libraryWrite(
    'desktop:library:unarchive-baseline',
    id,
  ).answers<BaselineSummary>(),
  /** Creates a new plan of the same client from a baseline. */
  cloneBaseline: libraryWrite(
    'desktop:library:clone-baseline',
    id,
    z.string().optional(),
  ).answers<PlanSummary>(),
  importBaselines: libraryWrite(
    'desktop:library:import-baselines',
    backupEntries(MAX_BASELINE_IMPORT_CHARS),
    restoredClientIds,
  ).answers<ImportCounts>(),
};
