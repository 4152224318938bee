import type { AcaSupportCode } from '../projection/annualPass/healthcare/marketplaceSupportCodes.ts';
import type { ProjectionResult } from '../projection/simulate/simulatePlan.ts';

export interface NonActionableAcaEvidence {
  readonly years: readonly number[];
  /** The reasons, in the order in which they first appear. */
  readonly codes: readonly AcaSupportCode[];
}

/** The years of a projection whose premium tax credit cannot be calculated. */
export function nonActionableAcaEvidence({ years }: ProjectionResult): NonActionableAcaEvidence {
  const unpriced = years.filter(({ aca }) => aca?.readiness === 'nonActionable');
  return {
    years: unpriced.map(({ year }) => year),
    codes: [...new Set(unpriced.flatMap(({ aca }) => aca?.supportCodes ?? []))],
  };
}

export const hasNonActionableAca = ({ years }: ProjectionResult): boolean =>
  years.some(({ aca }) => aca?.readiness === 'nonActionable');
