import type { InsurancePolicy } from '#engine/model/plan.ts';
import { ordinalSuffixes } from '../../planFields/ordinalSuffixes.ts';
import { INSURANCE_KIND_ORDER } from './policyDefaults.ts';

interface TitledPolicy {
  readonly policy: InsurancePolicy;
  /** The policy's place in the plan. */
  readonly index: number;
  readonly title: string;
}

/**
 * The policies sorted by kind, each titled with its name, and with a number if others of its kind
 * share the name.
 */
export function titledPolicies(insurance: readonly InsurancePolicy[]): readonly TitledPolicy[] {
  const policies = insurance.map((policy, index) => ({ policy, index }));
  const listed = INSURANCE_KIND_ORDER.flatMap((kind) =>
    policies.filter(({ policy }) => policy.kind === kind),
  );
  const suffixes = ordinalSuffixes(listed.map(({ policy }) => `${policy.kind} ${policy.name}`));
  return listed.map(({ policy, index }, at) => ({
    policy,
    index,
    title: `${policy.name}${suffixes[at]}`,
  }));
}
