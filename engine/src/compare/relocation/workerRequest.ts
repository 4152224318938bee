/*
 * Takes a plan, its candidates and the options as one object, so that a single value describes a
 * whole comparison, and hands them on separately to `compareRelocationCandidates`.
 */
import type { Plan } from '../../model/planSchema.ts';
import {
  compareRelocationCandidates,
  type RelocationComparison,
  type RelocationOptions,
} from './compareCandidates.ts';
import type { RelocationCandidate } from './scenarioPatch.ts';

export interface RelocationCompareRequest extends RelocationOptions {
  readonly plan: Plan;
  readonly candidates: readonly RelocationCandidate[];
}

export function runRelocationCompareRequest({
  plan,
  candidates,
  ...options
}: RelocationCompareRequest): RelocationComparison {
  return compareRelocationCandidates(plan, candidates, options);
}
