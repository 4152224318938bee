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

/**
 * A finished build of the cockpit. It is valid as long as both plans still start in `startYear`.
 */
export interface CockpitBuild {
  readonly result: TaxCockpitResult;
  readonly startYear: number;
}

/**
 * The CPA memos of the active checklist. A rollover review covers all finalized ones, so an
 * incomplete list counts as an error.
 */
export type MemoList =
  | { readonly state: 'idle' | 'pending' }
  | { readonly state: 'ok'; readonly memos: readonly CpaMemoSummary[] }
  | { readonly state: 'error'; readonly text: string };

/**
 * What the tax cockpit passes to its checklist panel. The cockpit is mounted anew for every plan
 * and baseline, and whenever they are read again, so that a late reply never appears beside another
 * plan or baseline.
 */
export interface ChecklistInput {
  readonly desktop: Pick<DesktopApi, 'library' | 'adviser'>;
  readonly proposal: Plan;
  readonly build: CockpitBuild | null;
  readonly objectivePolicyId: TaxObjectivePolicyId | null;
  /**
   * The SHA-256 hash of the proposal's stored text. No rollover review can be created while it is
   * null.
   */
  readonly planSha: string | null;

  readonly clock: () => Date;
  /** The calendar year, which is kept up to date while the screen is open. */
  readonly clockYear: number;
  /** The year that both plans start in now. */
  readonly liveStartYear: () => number;

  /** The checklists for this plan and baseline, newest first. */
  readonly checklists: readonly TaxChecklistRecord[];
  /** Why some checklists of the plan are missing. Null if none is missing. */
  readonly checklistsRefusal: RefusalReason | null;
  readonly otherBaselineChecklistCount: number;
  readonly active: TaxChecklistRecord | null;
  readonly setActiveId: (id: string) => void;
  /** Replaces the checklist with the same id. */
  readonly replaceChecklist: (stored: TaxChecklistRecord) => void;

  readonly memos: MemoList;
  /** Memos whose checklist is missing in this library, or cannot be read. */
  readonly restoredMemos: readonly CpaMemoSummary[];
  /** Puts a review in front of the others. */
  readonly addReview: (review: RolloverReviewRecord) => void;

  /**
   * Shared by the whole cockpit, which changes one record at a time. It also shows why a change was
   * refused.
   */
  readonly changes: ReturnType<typeof useRecordChanges>;
  /** Shows a text in the cockpit's one notice line. Null removes it. */
  readonly tell: (notice: string | null) => void;
  readonly questions: Pick<CockpitQuestions, 'confirm' | 'askText'>;
}
