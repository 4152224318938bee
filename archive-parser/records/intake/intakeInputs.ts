import type { ImportReviewLine } from '#engine/imports/importReview.ts';
import type {
  IntakeCandidate,
  IntakeNote,
  IntakeSession,
  IntakeSource,
} from './intakeSessionBody.ts';

/** What the window sends for a new session. */
export interface IntakeCreateRequest extends IntakeSource {
  readonly clientId: string;
  readonly draftPlanJson: string;
  /** Empty where a saved plan is renewed: then the desktop process finds them itself. */
  readonly candidates: readonly IntakeCandidate[];
  readonly notes: readonly IntakeNote[];
  readonly refresh?: {
    readonly targetPlanId: string;
    readonly review: readonly Omit<ImportReviewLine, 'decision'>[];
  };
  readonly templateId?: string;
}

export type IntakeSessionPatch = Partial<
  Pick<IntakeSession, 'status' | 'followUpNote' | 'reviewer'>
>;
