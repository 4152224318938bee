import type { RefusalReason } from '#archive-parser/records/answers.ts';
import type { CpaMemoSummary } from '#archive-parser/records/taxRecords/cpaMemoBody.ts';
import type { RolloverReviewRecord } from '#archive-parser/records/taxRecords/rolloverReviewBody.ts';
import type { TaxChecklistRecord } from '#archive-parser/records/taxRecords/taxChecklistBody.ts';
import type { TaxChecklistCreateInput } from '#archive-parser/records/taxRecords/taxChecklistInputs.ts';
import type { TaxCockpitResult } from '#engine/compare/taxStrategy/cockpit.ts';
import type { Plan } from '#engine/model/plan.ts';
import type { DesktopApi } from '#window-bridge/desktopApi.ts';
import type { useRecordChanges } from '../library/useRecordChanges.ts';
import type { CockpitQuestions } from './useCockpitQuestions.tsx';

export type TaxObjectivePolicyId = TaxChecklistCreateInput['objectivePolicyId'];

/** A finished build of the cockpit. It holds as long as its plans start in the same year. */
export interface CockpitBuild {
  readonly result: TaxCockpitResult;
  readonly startYear: number;
}

/** The memos of the checklist in sight. A review needs all of them, so a list with gaps is an error. */
export type MemoList =
  | { readonly state: 'idle' | 'pending' }
  | { readonly state: 'ok'; readonly memos: readonly CpaMemoSummary[] }
  | { readonly state: 'error'; readonly text: string };

/**
 * What the tax cockpit hands to its checklist. A cockpit is made anew for each plan and baseline, and
 * each time they are read again, so an answer never arrives at another pair's.
 */
export interface ChecklistInput {
  readonly desktop: Pick<DesktopApi, 'library' | 'adviser'>;
  readonly proposal: Plan;
  readonly build: CockpitBuild | null;
  readonly objectivePolicyId: TaxObjectivePolicyId | null;
  /** Of the proposal's stored text; null until it is worked out. */
  readonly planSha: string | null;

  readonly clock: () => Date;
  /** The calendar year, which changes while the screen is open. */
  readonly clockYear: number;
  /** The year that both plans start in now. */
  readonly liveStartYear: () => number;

  /** Of this plan and baseline, the newest first. */
  readonly checklists: readonly TaxChecklistRecord[];
  /** Why some of the plan are missing. Null where all are there. */
  readonly checklistsRefusal: RefusalReason | null;
  readonly otherBaselineChecklistCount: number;
  readonly active: TaxChecklistRecord | null;
  readonly setActiveId: (id: string) => void;
  /** Takes the place of the checklist with the same id. */
  readonly replaceChecklist: (stored: TaxChecklistRecord) => void;

  readonly memos: MemoList;
  /** Those whose checklist is not in this library. */
  readonly restoredMemos: readonly CpaMemoSummary[];
  /** Puts a review in front of the others. */
  readonly addReview: (review: RolloverReviewRecord) => void;

  /** Of the whole cockpit: it changes one record at a time, and tells of refusals itself. */
  readonly changes: ReturnType<typeof useRecordChanges>;
  /** The cockpit's one notice line. */
  readonly tell: (notice: string | null) => void;
  readonly questions: Pick<CockpitQuestions, 'confirm' | 'askText'>;
}
