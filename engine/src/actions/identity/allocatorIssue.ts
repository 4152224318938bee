import {
  type ActionReason,
  type ActionReasonCode,
  createActionReason,
} from '../../model/actionReasons.ts';

type AllocatorIssueKind =
  | 'missingIdentity'
  | 'ambiguousIdentity'
  | 'ineligibleIdentity'
  | 'duplicateIdentity'
  | 'amountMismatch'
  | 'invalidIntent'
  | 'generatedIdentityCollision';

/** Why an action gets no identity. */
export interface AllocatorIssue {
  readonly kind: AllocatorIssueKind;
  /**
   * The member of the intent or of its new request that is at fault, or `$` for the whole intent.
   * The name of a member of the plan begins with `plan.`.
   */
  readonly field: string;
  readonly reason: ActionReason | null;
  /** The explanation for the user. */
  readonly detail: string;
}

export function allocatorIssue(
  kind: AllocatorIssueKind,
  field: string,
  detail: string,
  code: ActionReasonCode,
  about: Parameters<typeof createActionReason>[1] = {},
): AllocatorIssue {
  return { kind, field, reason: createActionReason(code, about), detail };
}

export function invalidIntent(field: string, detail: string): AllocatorIssue {
  return allocatorIssue('invalidIntent', field, detail, 'required-facts-missing');
}
