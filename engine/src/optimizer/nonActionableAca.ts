import type { ProjectionResult } from '../projection/simulate/simulatePlan.ts';

/** Whether a projection has a year whose marketplace credit has no price. */
export const hasNonActionableAca = ({ years }: ProjectionResult): boolean =>
  years.some(({ aca }) => aca?.readiness === 'nonActionable');
