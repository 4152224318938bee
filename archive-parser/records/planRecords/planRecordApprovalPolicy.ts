import { type Answer, answer, refuse } from '../answers.ts';
import type { PlanRecordLifecycle, PlanRecordPayload } from './planRecordTypes.ts';

type CapturePolicy = PlanRecordPayload['capturePolicy'];
type ApprovalPolicy = NonNullable<PlanRecordLifecycle['approval']>['policy'];

interface ApprovalFacts {
  readonly creatorAccountId: string;
  readonly approverAccountId: string;
  /** The firm's adviser directory when the record was captured. */
  readonly captured: CapturePolicy;
  /** The firm's adviser directory now. */
  readonly current: CapturePolicy;
  readonly attestedSelfApproval: boolean;
}

/** Returns the rule under which an adviser may approve a record, or the reason for a refusal. */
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
  // The approval names the directory that demands a second person. If both or neither do, it names
  // the `captured` one.
  const isOnlyNow = isDistinctRequired && !distinctApproverRequired(captured);
  const { activeNamedAdvisorCount, advisorDirectorySha256 } = isOnlyNow ? current : captured;
  return answer({
    mode: isDistinctRequired ? 'distinct-approver-required' : 'sole-advisor-self-attested',
    activeNamedAdvisorCount,
    advisorDirectorySha256,
  });
}

/**
 * Whether somebody other than its author has to approve a record: that is so if one of the
 * directories has at least two active advisers.
 */
export function distinctApproverRequired(
  ...directories: readonly Pick<CapturePolicy, 'activeNamedAdvisorCount'>[]
): boolean {
  return directories.some(({ activeNamedAdvisorCount }) => activeNamedAdvisorCount >= 2);
}

/** Ignores capitals, because imported records may contain account ids in capital letters. */
export function isSameAccount(one: string, other: string): boolean {
  return one.toLowerCase() === other.toLowerCase();
}
