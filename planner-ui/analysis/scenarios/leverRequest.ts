import type { Plan } from '#engine/model/plan.ts';
import { TRUSTEES_DEFAULT_SS_HAIRCUT } from '#engine/params/planningFigures.ts';
import type { LeverParameters } from './leverParameters.ts';
import type { ScenarioLeverId, ScenarioLeverRequest } from './levers/definitions.ts';

export function leverRequest(
  id: ScenarioLeverId,
  params: LeverParameters,
  plan: Plan,
): ScenarioLeverRequest {
  const { startYear, endYear } = params;
  switch (id) {
    case 'retirementAge':
      return { id, yearsDelta: params.retireAgeDelta };
    case 'spending':
      return { id, percentChange: params.spendPct };
    case 'socialSecurityClaim':
      return { id, claimAge: params.ssClaimAge };
    case 'socialSecurityCut':
      return { id, cutPct: params.ssCutPct, fromYear: TRUSTEES_DEFAULT_SS_HAIRCUT.fromYear };
    case 'rothTarget': {
      const targetValue = Number(params.rothTargetValue);
      return { id, target: 'topOfBracket', targetValue, startYear, endYear };
    }
    case 'rothSchedule':
      return { id, annualAmount: params.rothAnnual, startYear, endYear };
    case 'allocation':
      return { id, stockPct: params.stockPct };
    case 'defaultReturn':
      return { id, returnPct: params.returnPct };
    case 'pension':
    case 'annuity': {
      const { incomeChangePct: monthlyChangePct, incomeStartAgeDelta: startAgeDelta } = params;
      return { id, monthlyChangePct, startAgeDelta };
    }
    case 'relocation': {
      const { destinationState: state, moveYear, moveMonth } = params;
      return { id, state, moveYear, moveMonth };
    }
    case 'survivorSpending':
      return { id, percent: params.survivorSpendingPct };
    case 'care': {
      const personId = chosenOf(plan.household.people, params.carePersonId);
      return {
        id,
        ...(personId !== undefined && { personId }),
        startAge: params.careStartAge,
        durationYears: params.careYears,
        annualCost: params.careAnnual,
      };
    }
    case 'homeSale': {
      const propertyId = chosenOf(propertiesOf(plan), params.homePropertyId);
      return {
        id,
        saleYear: params.homeSaleYear,
        ...(propertyId !== undefined && { propertyId }),
      };
    }
    case 'rothNone':
    case 'stopContributions':
      return { id };
  }
}

export const propertiesOf = ({ accounts }: Plan) =>
  accounts.filter(({ type }) => type === 'property');

/**
 * The id of the chosen item. Undefined if none is chosen, or if there is only one, because the form
 * then does not ask.
 */
function chosenOf(among: readonly { readonly id: string }[], id: string): string | undefined {
  return among.length > 1 ? among.find((one) => one.id === id)?.id : undefined;
}
