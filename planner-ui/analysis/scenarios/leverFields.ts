import type { Plan } from '#engine/model/plan.ts';
import { type Named, type Option, optionsByName } from '../../kit/option.ts';
import { US_STATES } from '../../kit/usStates.ts';
import { startYearDollarsWord } from '../../planFields/startYearWords.ts';
import type { LeverParameters } from './leverParameters.ts';
import { propertiesOf } from './leverRequest.ts';
import type { ScenarioLeverId } from './levers/definitions.ts';
import { supportedRothBracketTargets } from './levers/rothAvailability.ts';

type ParameterOf<Value> = {
  [Name in keyof LeverParameters]: LeverParameters[Name] extends Value ? Name : never;
}[keyof LeverParameters];

/** A field of the form, and the parameter that it sets. */
export type LeverField =
  | {
      readonly kind: 'whole' | 'percent' | 'money';
      readonly parameter: ParameterOf<number>;
      readonly label: string;
      readonly min?: number;
      readonly max?: number;
      readonly unit?: string;
    }
  | {
      readonly kind: 'choice';
      readonly parameter: ParameterOf<string>;
      readonly label: string;
      readonly options: readonly Option<string>[];
      readonly placeholder?: string;
    };

const LAST_YEAR = 2200;

export function leverFields(
  lever: ScenarioLeverId,
  plan: Plan,
  params: LeverParameters,
  firstYear: number,
): readonly LeverField[] {
  const yearField = (parameter: ParameterOf<number>, label: string): LeverField => ({
    kind: 'whole',
    parameter,
    label,
    min: firstYear,
    max: LAST_YEAR,
  });
  const window = [yearField('startYear', 'Start year'), yearField('endYear', 'End year')];
  switch (lever) {
    case 'retirementAge':
      return [
        {
          kind: 'whole',
          parameter: 'retireAgeDelta',
          label: 'All retirement ages: years earlier (−) / later (+)',
          min: -15,
          max: 15,
          unit: 'years',
        },
      ];
    case 'spending':
      return [
        {
          kind: 'percent',
          parameter: 'spendPct',
          label: 'Base spending change',
          min: -50,
          max: 100,
        },
      ];
    case 'socialSecurityClaim':
      return [
        {
          kind: 'whole',
          parameter: 'ssClaimAge',
          label: 'Claim age for all eligible streams',
          min: 62,
          max: 70,
        },
      ];
    case 'socialSecurityCut':
      return [{ kind: 'percent', parameter: 'ssCutPct', label: 'Benefit cut', min: 0, max: 100 }];
    case 'rothTarget':
      return [
        ...window,
        {
          kind: 'choice',
          parameter: 'rothTargetValue',
          label: 'Top of federal tax bracket',
          options: supportedRothBracketTargets(params.startYear, params.endYear).map((rate) => ({
            value: String(rate),
            label: `${rate}% bracket`,
          })),
        },
      ];
    case 'rothSchedule':
      return [...window, { kind: 'money', parameter: 'rothAnnual', label: 'Annual conversion' }];
    case 'allocation':
      return [
        {
          kind: 'percent',
          parameter: 'stockPct',
          label: 'Stocks (remainder in bonds)',
          min: 0,
          max: 100,
        },
      ];
    case 'defaultReturn':
      return [{ kind: 'percent', parameter: 'returnPct', label: 'Default annual return' }];
    case 'pension':
    case 'annuity':
      return [
        {
          kind: 'percent',
          parameter: 'incomeChangePct',
          label: 'All matching accounts: monthly income change',
          min: -100,
          max: 200,
        },
        {
          kind: 'whole',
          parameter: 'incomeStartAgeDelta',
          label: 'All matching accounts: start age change',
          min: -20,
          max: 20,
          unit: 'years',
        },
      ];
    case 'relocation':
      return [
        {
          kind: 'choice',
          parameter: 'destinationState',
          label: 'Destination state',
          options: US_STATES,
        },
        yearField('moveYear', 'Move year'),
        { kind: 'whole', parameter: 'moveMonth', label: 'Move month (1-12)', min: 1, max: 12 },
      ];
    case 'survivorSpending':
      return [
        {
          kind: 'percent',
          parameter: 'survivorSpendingPct',
          label: 'Couple spending kept in survivor years',
          min: 0,
          max: 100,
        },
      ];
    case 'care':
      return [
        ...choiceBetween(plan.household.people, {
          parameter: 'carePersonId',
          label: 'Care recipient',
          placeholder: 'Choose a household member',
        }),
        { kind: 'whole', parameter: 'careYears', label: 'Years of care', min: 1, max: 25 },
        {
          kind: 'money',
          parameter: 'careAnnual',
          label: `Annual cost (${startYearDollarsWord(plan)} $)`,
        },
        { kind: 'whole', parameter: 'careStartAge', label: 'Starting age', min: 40, max: 110 },
      ];
    case 'homeSale':
      return [
        ...choiceBetween(propertiesOf(plan), {
          parameter: 'homePropertyId',
          label: 'Property to sell',
          placeholder: 'Choose a property',
        }),
        yearField('homeSaleYear', 'Property sale year'),
      ];
    case 'rothNone':
    case 'stopContributions':
      return [];
  }
}

/**
 * Returns a field for choosing one of several people or properties. Returns none if there is
 * nothing to choose between.
 */
function choiceBetween(
  among: readonly Named[],
  field: Omit<Extract<LeverField, { kind: 'choice' }>, 'kind' | 'options'>,
): LeverField[] {
  if (among.length < 2) return [];
  return [{ kind: 'choice', ...field, options: optionsByName(among) }];
}
