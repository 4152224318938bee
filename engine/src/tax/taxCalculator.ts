import type { Assumptions } from '../model/assumptions.ts';
import { withFederalFigures } from './federalEnrichment.ts';
import { type FederalTaxFigures, federalTaxFigures } from './federalIncomeTax.ts';
import { createStateTaxCalculator } from './stateTax/stateTaxCalculator.ts';
import type { TaxComputation } from './taxComputation.ts';
import type { TaxInput } from './taxInput.ts';

/** Prices the income tax of a household's year. */
export interface TaxCalculator {
  compute(input: TaxInput): number;
  /**
   * Call this method through `normalizeTaxComputation`, which takes the amount of `compute` as
   * complete if a calculator lacks the method.
   */
  computeResult?(input: TaxInput): TaxComputation;
}

interface PricedPlan {
  readonly assumptions: Pick<Assumptions, 'stateEffectiveTaxPct' | 'localIncomeTaxPct'>;
}

/**
 * Calculates federal, state and local income tax. If the plan has a flat state rate, it replaces
 * the state's tax law.
 */
export function taxCalculatorFor({ assumptions }: PricedPlan): TaxCalculator {
  return combineTaxCalculators(
    createFederalTaxCalculator(),
    createStateTaxCalculator({
      overridePct: assumptions.stateEffectiveTaxPct,
      localPct: assumptions.localIncomeTaxPct,
    }),
  );
}

/**
 * Adds up the taxes of several calculators. Each call computes the federal tax itself, instead of
 * calling the built-in federal calculator. All others receive the federal figures in the household
 * facts.
 */
export function combineTaxCalculators(...calculators: readonly TaxCalculator[]): TaxCalculator {
  return {
    compute(input) {
      const federal = federalTaxFigures(input);
      const enriched = withFederalFigures(input, federal);
      let amount = 0;
      for (const calculator of calculators) {
        amount += isUnmodifiedBuiltinFederalCalculator(calculator)
          ? federal.totalTax
          : calculator.compute(enriched);
      }
      return amount;
    },
    computeResult(input) {
      const federal = federalTaxFigures(input);
      const enriched = withFederalFigures(input, federal);
      return sumOfComputations(
        calculators.map((calculator) =>
          isUnmodifiedBuiltinFederalCalculator(calculator)
            ? builtinFederalComputationResult(federal)
            : normalizeTaxComputation(calculator, enriched),
        ),
      );
    },
  };
}

const builtinFederalComputes = new WeakMap<TaxCalculator, TaxCalculator['compute']>();

export function createFederalTaxCalculator(): TaxCalculator {
  const compute: TaxCalculator['compute'] = (input) => federalTaxFigures(input).totalTax;
  const calculator: TaxCalculator = { compute };
  builtinFederalComputes.set(calculator, compute);
  return calculator;
}

/**
 * Whether this is a built-in federal calculator, with no method replaced or added. Any other has to
 * be called itself, because its result may differ from the federal tax that was computed already.
 */
export function isUnmodifiedBuiltinFederalCalculator(calculator: TaxCalculator): boolean {
  return (
    calculator.computeResult === undefined &&
    calculator.compute === builtinFederalComputes.get(calculator)
  );
}

export function builtinFederalComputationResult(federal: FederalTaxFigures): TaxComputation {
  return { amount: federal.totalTax, status: 'complete', issues: [] };
}

/**
 * The result of `computeResult`. If a calculator does not have this method, the amount of `compute`
 * counts as complete.
 */
export function normalizeTaxComputation(
  calculator: TaxCalculator,
  input: TaxInput,
): TaxComputation {
  return (
    calculator.computeResult?.(input) ?? {
      amount: calculator.compute(input),
      status: 'complete',
      issues: [],
    }
  );
}

const POOL_KINDS = ['hsaBasisPools', 'njIraBasisPools', 'pensionBasisPools'] as const;

function sumOfComputations(computations: readonly TaxComputation[]): TaxComputation {
  const pools = POOL_KINDS.map(
    (kind) => [kind, computations.flatMap((computation) => computation[kind] ?? [])] as const,
  );
  return {
    amount: computations.reduce((total, { amount }) => total + amount, 0),
    status: computations.some(({ status }) => status === 'incomplete') ? 'incomplete' : 'complete',
    issues: computations.flatMap(({ issues }) => issues),
    ...Object.fromEntries(pools.filter(([, ofKind]) => ofKind.length > 0)),
  };
}
