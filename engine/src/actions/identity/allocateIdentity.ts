import { isPlainRecord } from '../../foundation/jsonValues.ts';
import type { Plan } from '../../model/planSchema.ts';
import { type AllocationResult, blocked } from './allocatedRequest.ts';
import { allocateQcdIdentity } from './allocateQcdIdentity.ts';
import { allocateTransferIdentity } from './allocateTransferIdentity.ts';
import { invalidIntent } from './allocatorIssue.ts';

/**
 * Turns explicit facts about an action into a request with newly derived ids, or says why that is
 * not possible. The same facts give the same ids. Never throws.
 */
export function allocateRetirementActionCandidateIdentity(
  plan: Plan,
  intent: unknown,
): AllocationResult {
  try {
    return allocateUnchecked(plainCopy(plan) as Plan, plainCopy(intent));
  } catch {
    return refused(
      '$',
      'Candidate and Plan facts could not be inspected losslessly for stable identity allocation.',
    );
  }
}

/** Reads each member once, so that what is checked is what is hashed. */
function plainCopy(value: unknown): unknown {
  if (Array.isArray(value)) return Array.from(value, plainCopy);
  if (isPlainRecord(value)) {
    const members = Object.entries(value).filter(([, member]) => member !== undefined);
    return Object.fromEntries(members.map(([name, member]) => [name, plainCopy(member)]));
  }
  if (value !== null && ['object', 'function', 'symbol'].includes(typeof value)) {
    throw new TypeError('Only plain data can be copied');
  }
  return value;
}

function allocateUnchecked(plan: Plan, intent: unknown): AllocationResult {
  if (!isPlainRecord(intent)) {
    return refused('$', 'Candidate intent must be an identity-bearing object.');
  }
  const { kind } = intent;
  switch (kind) {
    case 'qcd':
      return allocateQcdIdentity(plan, intent);
    case 'ordinaryWithdrawal':
    case 'rothConversion':
      return allocateTransferIdentity(plan, kind, intent);
    default:
      return refused(
        'kind',
        'Only explicit ordinary-withdrawal, Roth-conversion, and QCD candidates are supported; aggregate shapes are not allocated.',
      );
  }
}

function refused(field: string, detail: string): AllocationResult {
  return blocked([invalidIntent(field, detail)]);
}
