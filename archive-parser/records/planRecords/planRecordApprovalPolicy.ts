import { type Answer, answer, refuse } from '../answers.ts';
import type { PlanRecordLifecycle, PlanRecordPayload } from './planRecordTypes.ts';

type CapturePolicy = PlanRecordPayload['capturePolicy'];
type ApprovalPolicy = NonNullable<PlanRecordLifecycle['approval']>['policy'];

interface ApprovalFacts {
  readonly creatorAccountId: string;
  readonly approverAccountId: string;
  /** As the firm's directory was when the record was captured, and as it is now. */
  readonly captured: CapturePolicy;
  readonly current: CapturePolicy;
  readonly attestedSelfApproval: boolean;
}

/** Under which rule somebody may approve a record, or why they may not. */
export function evaluateApprovalPolicy({
  creatorAccountId,
  approverAccountId,
  captured,
  current,
  attestedSelfApproval,
}: ApprovalFacts): Answer<ApprovalPolicy> {
  const isDistinctRequired = distinctApproverRequired(captured, current);
  if (isSameAccount(creatorAccountId, approverAccountId)) {
    if (isDistinctRequired) return refuse('maker_checker_required');
    if (!attestedSelfApproval) return refuse('self_approval_attestation_required');
  }
  // The directory that asks for a second person, and the older one where both do or neither.
  const isOnlyNow = isDistinctRequired && !distinctApproverRequired(captured);
  const { activeNamedAdvisorCount, advisorDirectorySha256 } = isOnlyNow ? current : captured;
  return answer({
    mode: isDistinctRequired ? 'distinct-approver-required' : 'sole-advisor-self-attested',
    activeNamedAdvisorCount,
    advisorDirectorySha256,
  });
}

/** Where a firm names two advisers, nobody approves their own records. */
export function distinctApproverRequired(
  ...directories: readonly Pick<CapturePolicy, 'activeNamedAdvisorCount'>[]
): boolean {
  return directories.some(({ activeNamedAdvisorCount }) => activeNamedAdvisorCount >= 2);
}

/** Imported records may write an account in capital letters. */
export function isSameAccount(one: string, other: string): boolean {
  return one.toLowerCase() === other.toLowerCase();
}
