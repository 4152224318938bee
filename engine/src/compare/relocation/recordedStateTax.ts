import type { Plan } from '../../model/planSchema.ts';
import type { ProjectionResult } from '../../projection/simulate/simulatePlan.ts';
import { deriveFederalEnrichment } from '../../tax/federalEnrichment.ts';
import {
  createStateTaxCalculator,
  type StateTaxCalculator,
} from '../../tax/stateTax/stateTaxCalculator.ts';
import type { StateTaxInput, StateTaxOptions } from '../../tax/stateTax/stateTaxTypes.ts';

/** The state and local tax of a projected year, with the input from which it is calculated. */
export interface StateTaxLine {
  readonly year: number;
  /** Includes the figures that a state takes over from the federal return. */
  readonly input: StateTaxInput;
  readonly tax: number;
  readonly isComplete: boolean;
}

/**
 * The state and local part of each year's tax. A projection contains only its sum with the federal
 * tax. Leaves out years without an `acceptedTaxInput`.
 */
export function stateTaxLines(plan: Plan, { years }: ProjectionResult): StateTaxLine[] {
  const calculator = stateCalculatorOf(plan);
  return years.flatMap(({ year, acceptedTaxInput, taxComputation }) => {
    if (acceptedTaxInput === undefined) return [];
    const { enriched: input } = deriveFederalEnrichment(acceptedTaxInput);
    const { amount: tax, status } = calculator.computeResult(input);
    return { year, input, tax, isComplete: (taxComputation?.status ?? status) === 'complete' };
  });
}

/** Returns a calculator of a plan's state and local tax. `rules` can change the law of states. */
export function stateCalculatorOf(
  { assumptions }: Pick<Plan, 'assumptions'>,
  rules: Pick<StateTaxOptions, 'mapParams'> = {},
): StateTaxCalculator {
  return createStateTaxCalculator({
    overridePct: assumptions.stateEffectiveTaxPct,
    localPct: assumptions.localIncomeTaxPct,
    ...rules,
  });
}
