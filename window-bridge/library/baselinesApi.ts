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

/** Plans as they were at a moment, which never change. */
export const baselineChannels = {
  /** Of one client, or of all. */
  listBaselines: libraryRead('desktop:library:list-baselines', optionalText).gives<
    readonly BaselineSummary[]
  >(),
  loadBaseline: libraryRead('desktop:library:load-baseline', id).answers<LoadedBaseline>(),
  /** Tells what has changed in a plan since. */
  compareBaseline: libraryRead(
    'desktop:library:compare-baseline',
    id,
    id,
  ).answers<BaselineComparison>(),
  /** Whole, for a backup. Unreadable ones are missing. */
  exportBaselines: libraryRead('desktop:library:export-baselines', optionalText).gives<
    readonly LoadedBaseline[]
  >(),

  /** Locks a plan as it was saved last, under a name of its own. */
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
  /** Makes a new plan from it, for the same client. */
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
