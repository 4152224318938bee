import type { IntakeDecision } from '#engine/imports/importReview.ts';
import type { RefusalReason } from '../answers.ts';
import type { IntakeSessionPatch } from './intakeInputs.ts';
import type { IntakeCandidate, IntakeSession, IntakeStatus } from './intakeSessionBody.ts';
import { overrideAmount } from './overrideText.ts';

/** The changed session, or the reason why it was not changed. */
export type ChangedIntakeSession = IntakeSession | RefusalReason;

const INTAKE_STATUS_TRANSITIONS: Readonly<Record<IntakeStatus, readonly IntakeStatus[]>> = {
  open: ['in-review', 'follow-up', 'closed'],
  'in-review': ['open', 'follow-up', 'closed'],
  'follow-up': ['open', 'in-review', 'closed'],
  closed: [],
};

export function canTransitionIntakeStatus(from: IntakeStatus, to: IntakeStatus): boolean {
  return from === to || INTAKE_STATUS_TRANSITIONS[from].includes(to);
}

export function canApproveIntakeStatus(status: IntakeStatus): boolean {
  return status === 'open' || status === 'in-review';
}

export function patchedIntake(
  session: IntakeSession,
  patch: IntakeSessionPatch,
): ChangedIntakeSession {
  const { status = session.status } = patch;
  if (!canTransitionIntakeStatus(session.status, status)) return 'invalid_state';
  return { ...session, ...patch };
}

export function decidedIntake(
  session: IntakeSession,
  candidateId: string,
  decision: IntakeDecision,
): ChangedIntakeSession {
  return withCandidate(session, candidateId, (candidate) => {
    const refusal = firmDefaultRefusal(candidate, decision) ?? refreshRefusal(candidate, decision);
    return refusal ?? { ...candidate, decision };
  });
}

/**
 * Refuses a decision on a firm's proposed value, unless it applies the value as it is
 * (`overridden`), keeps that of the draft (`accepted`) or leaves it open (`pending`).
 */
function firmDefaultRefusal(
  { firmDefault }: IntakeCandidate,
  { state, overrideValue }: IntakeDecision,
): RefusalReason | null {
  const isApplied = state === 'overridden' && overrideValue === firmDefault?.value;
  const isAllowed = !firmDefault || isApplied || state === 'accepted' || state === 'pending';
  return isAllowed ? null : 'invalid_input';
}

function refreshRefusal(
  { refresh }: IntakeCandidate,
  { state, overrideValue = '' }: IntakeDecision,
): RefusalReason | null {
  if (!refresh || state === 'pending' || state === 'rejected') return null;
  if (refresh.selectedTargetPath === undefined) return 'invalid_state';
  const isAmount = state === 'accepted' || overrideAmount(overrideValue) !== null;
  return isAmount ? null : 'invalid_input';
}

/**
 * Chooses which amount of the saved plan a candidate refreshes. If the choice changes, an accepted
 * or overridden candidate is pending again, because the decision was about another amount.
 */
export function retargetedIntake(
  session: IntakeSession,
  candidateId: string,
  path: string | undefined,
): ChangedIntakeSession {
  if (session.status === 'closed' || !session.refresh) return 'invalid_state';
  return withCandidate(session, candidateId, (candidate) => {
    if (!candidate.refresh) return 'invalid_input';
    const { selectedTargetPath, ...refresh } = candidate.refresh;
    const paths = refresh.targetOptions.map((option) => option.path);
    if (path !== undefined && !paths.includes(path)) return 'invalid_input';
    const { state } = candidate.decision;
    const isOutdated =
      path !== selectedTargetPath && (state === 'accepted' || state === 'overridden');
    return {
      ...candidate,
      target: path ?? paths[0] ?? candidate.target,
      decision: isOutdated ? { state: 'pending' } : candidate.decision,
      refresh: { ...refresh, ...(path !== undefined && { selectedTargetPath: path }) },
    };
  });
}

function withCandidate(
  session: IntakeSession,
  candidateId: string,
  change: (candidate: IntakeCandidate) => IntakeCandidate | RefusalReason,
): ChangedIntakeSession {
  if (session.status === 'closed') return 'invalid_state';
  const candidate = session.candidates.find(({ id }) => id === candidateId);
  const changed = candidate ? change(candidate) : 'invalid_input';
  if (typeof changed === 'string') return changed;
  const candidates = session.candidates.map((other) => (other === candidate ? changed : other));
  return { ...session, candidates };
}
