import type { TraditionalAccount } from '../../../model/balanceAccounts.ts';

export const TRADITIONAL_EARLY_PENALTY_RATE = 0.1;
export const HSA_NON_QUALIFIED_PENALTY_RATE = 0.2;

/**
 * Nobody knows on which day of the year money is taken. So people count as 59½ only from the year
 * in which they turn 60.
 */
const PENALTY_FREE_AGE = 60;
/**
 * People who leave an employer in the year in which they turn 55, or later, may take money out of
 * its plan without penalty (IRC § 72(t)(2)(A)(v)).
 */
const SEPARATION_AGE = 55;
/**
 * A plan of this type is no qualified retirement plan, and the penalty tax applies only to those
 * (IRC §§ 72(t)(1), 4974(c)).
 */
const UNPENALIZED_PLAN = '457b';
const HSA_PENALTY_FREE_AGE = 65;

export interface PenaltyContext {
  readonly ownerAgeAttained: number;
  readonly ownerRetirementAge: number | null;
}

interface PenalizedAccount {
  readonly kind: TraditionalAccount['kind'];
  readonly employerPlanType?: TraditionalAccount['employerPlanType'] | undefined;
  readonly inherited?: TraditionalAccount['inherited'];
}

/** The additional tax on a withdrawal, as a fraction of its taxable part. */
export function traditionalWithdrawalPenaltyRate(
  { inherited, kind, employerPlanType }: PenalizedAccount,
  { ownerAgeAttained, ownerRetirementAge }: PenaltyContext,
): number {
  const hasLeftEmployer =
    kind === 'employer' &&
    ownerRetirementAge !== null &&
    ownerRetirementAge >= SEPARATION_AGE &&
    ownerAgeAttained >= ownerRetirementAge;
  const isFree =
    inherited !== undefined ||
    employerPlanType === UNPENALIZED_PLAN ||
    ownerAgeAttained >= PENALTY_FREE_AGE ||
    hasLeftEmployer;
  return isFree ? 0 : TRADITIONAL_EARLY_PENALTY_RATE;
}

export function hsaNonQualifiedPenaltyRate(ownerAgeAttained: number): number {
  return ownerAgeAttained < HSA_PENALTY_FREE_AGE ? HSA_NON_QUALIFIED_PENALTY_RATE : 0;
}
