import type { RetirementDistributionFact } from '../retirementDistributionFacts.ts';

/**
 * Fills in what a household did not say about a pension with the likeliest facts: a public pension
 * is one of the state whose tax is calculated, a federal one belongs to today's retirement system.
 */
export function likelyPension(
  row: RetirementDistributionFact,
  state: string,
  largestSystem: string | undefined,
): RetirementDistributionFact {
  switch (row.sourceKind) {
    case 'unknownPrivate':
      return { ...row, sourceKind: 'ordinaryPrivatePension' };
    case 'militarySurvivor':
      return { planSystemCode: 'US-MILITARY', ...row };
    case 'federalCivilService':
      return { planSystemCode: 'FERS', publicPlanContributory: true, ...row };
    case 'unknownPublic':
      return pensionOfState({ ...row, sourceKind: 'stateLocalPublic' }, state, largestSystem);
    case 'stateLocalPublic':
    case 'governmentSurvivor':
      return pensionOfState(row, state, largestSystem);
    default:
      return row;
  }
}

function pensionOfState(
  row: RetirementDistributionFact,
  state: string,
  largestSystem: string | undefined,
): RetirementDistributionFact {
  const { planJurisdiction = state } = row;
  if (planJurisdiction !== state) return row;
  return {
    ...(largestSystem !== undefined && { planSystemCode: largestSystem }),
    publicPlanContributory: true,
    planJurisdiction,
    priorTaxState: state,
    // Only the District of Columbia asks who pays a survivor.
    survivorIssuer: 'dc',
    ...row,
  };
}
