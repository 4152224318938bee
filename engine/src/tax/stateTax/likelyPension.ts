import type { RetirementDistributionFact } from '../retirementDistributionFacts.ts';

/**
 * What a public pension most likely is where its household did not say: one of the state in which
 * they live, and among federal ones that of today's retirement system.
 */
export function likelyPension(
  row: RetirementDistributionFact,
  state: string,
  largestSystem: string | undefined,
): RetirementDistributionFact {
  const isFederal = row.sourceKind === 'federalCivilService';
  const isUnknown = row.sourceKind === 'unknownPublic';
  if (!isFederal && !isUnknown && row.sourceKind !== 'stateLocalPublic') return row;
  const { planJurisdiction = state } = row;
  if (!isFederal && planJurisdiction !== state) return row;
  const planSystemCode = isFederal ? 'FERS' : largestSystem;
  return {
    ...(planSystemCode !== undefined && { planSystemCode }),
    publicPlanContributory: true,
    ...(!isFederal && { planJurisdiction, priorTaxState: state }),
    ...row,
    ...(isUnknown && { sourceKind: 'stateLocalPublic' }),
  };
}
