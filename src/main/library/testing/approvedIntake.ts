import { finalPlanOf } from '#archive-parser/records/intake/finalPlan.ts';
import type { IntakeCreateRequest } from '#archive-parser/records/intake/intakeInputs.ts';
import type { IntakeSession } from '#archive-parser/records/intake/intakeSessionBody.ts';
import type { LibraryStore } from '../libraryStore.ts';
import { ANN, made } from './adoptedRun.ts';

/**
 * Creates an intake and accepts its candidates. If the intake renews a plan, rejects those for
 * which no amount of that plan is chosen.
 */
export function decidedIntakeSession(
  library: LibraryStore,
  request: IntakeCreateRequest,
): IntakeSession {
  const session = made(library.createIntakeSession(request, ANN));
  for (const { id, refresh } of session.candidates) {
    const isPlaced = !refresh || refresh.selectedTargetPath !== undefined;
    const state = isPlaced ? 'accepted' : 'rejected';
    made(library.setIntakeDecision(session.id, id, { state }));
  }
  return made(library.getIntakeSession(session.id));
}

/** The text of the final plan, as the reviewer sees it before approving the intake. */
export function finalTextOf({ draftPlanJson, candidates }: IntakeSession): string {
  const final = finalPlanOf(draftPlanJson, candidates);
  if (!final.ok) throw new Error('the draft does not open');
  return final.json;
}
