import type { RetirementDistributionFact } from '../retirementDistributionFacts.ts';

/** The largest pension system of a state whose own law exempts systems by name. */
const LARGEST_SYSTEM: Readonly<Partial<Record<string, string>>> = { KS: 'KPERS', WV: 'WV-PERS' };

/**
 * What a public pension most likely is where its household did not say: one of the state in which
 * they live, and among federal ones that of today's retirement system.
 */
export function likelyPension(
  row: RetirementDistributionFact,
  state: string,
): RetirementDistributionFact {
  const isFederal = row.sourceKind === 'federalCivilService';
  const isUnknown = row.sourceKind === 'unknownPublic';
  if (!isFederal && !isUnknown && row.sourceKind !== 'stateLocalPublic') return row;
  const { planJurisdiction = state } = row;
  if (!isFederal && planJurisdiction !== state) return row;
  const planSystemCode = isFederal ? 'FERS' : LARGEST_SYSTEM[state];
  return {
    ...(planSystemCode !== undefined && { planSystemCode }),
    publicPlanContributory: true,
    ...(!isFederal && { planJurisdiction, priorTaxState: state }),
    ...row,
    ...(isUnknown && { sourceKind: 'stateLocalPublic' }),
  };
}
