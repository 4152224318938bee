import {
  type InsurancePolicy,
  ltcPolicySchema,
  type PremiumMode,
  permanentLifePolicySchema,
} from '#engine/model/plan.ts';
import type { Option } from '../../kit/option.ts';

export const PREMIUM_MODE_OPTIONS: readonly Option<PremiumMode>[] = [
  { value: 'lifetime', label: 'Pay for life' },
  { value: 'untilAge', label: 'Pay until an age' },
  { value: 'paidUp', label: 'Paid up' },
];

export const DEFAULT_PREMIUM_END_AGE = 65;

/**
 * Changes how long premiums are paid. A valid end age stays in every mode, because the user may
 * only be trying another mode.
 */
export function setPremiumMode(policy: InsurancePolicy, mode: PremiumMode): void {
  policy.premiumMode = mode;
  const { shape } = policy.kind === 'ltc' ? ltcPolicySchema : permanentLifePolicySchema;
  if (shape.premiumEndAge.safeParse(policy.premiumEndAge).success) return;
  if (mode === 'untilAge') policy.premiumEndAge = DEFAULT_PREMIUM_END_AGE;
  else delete policy.premiumEndAge;
}
