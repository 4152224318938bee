import type { ObjectivePolicyId } from '#engine/decisions/objectivePolicies.ts';
import type { Person } from '#engine/model/household.ts';
import type { SocialSecurityIncome } from '#engine/model/incomes.ts';
import { possessiveOf } from '#engine/model/possessiveOf.ts';
import { type PiaAsOf, resolveStreamPiaMonthly } from '#engine/socialSecurity/streamPia.ts';
import { fmtMoneyCompact } from '#report-model/moneyFormats.ts';

export const disabilityNote = (name: string): string =>
  `${possessiveOf(name, 'Your')} benefit is a disability benefit, paid from the onset of the disability rather than from a claim age, so there is no claim age to compare here.`;

export function noBenefitEstimateReason(
  person: Person,
  stream: SocialSecurityIncome,
  asOf: PiaAsOf,
): string {
  const resolved = resolveStreamPiaMonthly(stream, person, asOf);
  switch (resolved.status) {
    case 'earningsError':
      return resolved.error.code === 'eligibility_before_1979'
        ? `${person.name} turned 62 before 1979, and benefits for people who did use an older formula the planner does not compute. Entering the benefit (PIA) from a Social Security statement gives the benefit side.`
        : `The benefit formula could not use ${possessiveOf(person.name)} earnings history: ${resolved.error.message}`;
    case 'entered':
      return `${possessiveOf(person.name, 'Your')} entered benefit (PIA) is $0, and it is used instead of the earnings history.`;
    case 'fromEarnings':
    case 'noPiaNoEarnings':
      return `${possessiveOf(person.name, 'Your')} earnings history gives no benefit (a PIA of $0).`;
  }
}

/**
 * A change in the unit of an objective's metric: "+3 yr", "−$12k". A change that rounds to zero has
 * no sign.
 */
export function fmtObjectiveDelta(primaryMetricLabel: string, value: number): string {
  const sign = value > 0 ? '+' : '−';
  if (primaryMetricLabel.toLowerCase().includes('years')) {
    return `${value === 0 ? '' : sign}${Math.abs(value)} yr`;
  }
  const amount = fmtMoneyCompact(Math.abs(value));
  return amount === fmtMoneyCompact(0) ? amount : sign + amount;
}

/** Names the years that an objective measures: "There are no bridge years to compare". */
export const fallbackYearsNoun = (objectiveId: ObjectivePolicyId): string =>
  objectiveId === 'bridge-durability' ? 'bridge years' : 'survivor years';
