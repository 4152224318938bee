import { stateOptionsFromInput } from './callOptions.ts';
import { computeStateTaxDetailResult, NO_TAX } from './priceState.ts';
import { resolvedStateParams } from './resolvedStateParams.ts';
import { computeSplitYearResult } from './splitYear.ts';
import { incomeWithoutGains } from './stateTaxableIncome.ts';
import type {
  StateTaxInput,
  StateTaxIssue,
  StateTaxOptions,
  StateTaxWarning,
  StateTaxYearResult,
} from './stateTaxTypes.ts';

export interface StateTaxCalculator {
  compute(input: StateTaxInput): number;
  computeResult(input: StateTaxInput): StateTaxYearResult & {
    readonly issues: readonly StateTaxIssue[];
  };
}

/**
 * Prices the state and local income tax of a household's years. It returns an amount even if facts
 * are missing.
 */
export function createStateTaxCalculator(options: StateTaxOptions = {}): StateTaxCalculator {
  const resultOf = (input: StateTaxInput) =>
    computeStateTaxYearResult(input, stateOptionsFromInput(input, options));
  return {
    compute: (input) => resultOf(input).amount,
    computeResult: (input) => {
      const result = resultOf(input);
      const { state, year } = input;
      return { ...result, issues: result.warnings.map((warning) => ({ ...warning, state, year })) };
    },
  };
}

/**
 * Applies the flat rate if there is one. Otherwise the tax depends on where the household lived.
 */
export function computeStateTaxYearResult(
  input: StateTaxInput,
  options: StateTaxOptions,
): StateTaxYearResult {
  const localPct = Math.max(0, options.localPct ?? options.localRatePct ?? 0);
  const overridePct = Math.max(0, options.overridePct ?? 0);
  if (overridePct > 0) return flatOverrideResult(input, overridePct, localPct);

  const { stateResidency = [] } = input;
  if (stateResidency.length === 0) return wholeYearResult(input.state, input, options, localPct);
  const [segment, ...others] = stateResidency.filter(({ months }) => months > 0);
  return segment?.months === 12 && others.length === 0
    ? wholeYearResult(segment.state, input, options, localPct)
    : computeSplitYearResult(input, options, localPct);
}

function flatOverrideResult(
  input: StateTaxInput,
  overridePct: number,
  localPct: number,
): StateTaxYearResult {
  const base = incomeWithoutGains(input) + Math.max(0, input.capitalGains);
  const stateTax = (base * overridePct) / 100;
  const localTax = (base * localPct) / 100;
  return {
    ...NO_TAX,
    amount: stateTax + localTax,
    taxableIncome: base,
    stateTax,
    localTax,
    totalTax: stateTax + localTax,
    ...incompleteFor(FLAT_OVERRIDE_APPROXIMATE),
  };
}

function wholeYearResult(
  state: string | undefined,
  input: StateTaxInput,
  options: StateTaxOptions,
  localPct: number,
): StateTaxYearResult {
  if (state === undefined || state === '') return NO_TAX;
  const record = resolvedStateParams(state, input, options.mapParams);
  if (record === undefined) {
    return { ...NO_TAX, ...incompleteFor(packUnavailable(state, input.year)) };
  }
  return computeStateTaxDetailResult(record, input, { ...options, localRatePct: localPct });
}

function incompleteFor(warning: StateTaxWarning): Pick<StateTaxYearResult, 'status' | 'warnings'> {
  return { status: 'incomplete', warnings: [warning] };
}

const FLAT_OVERRIDE_APPROXIMATE: StateTaxWarning = {
  code: 'state-flat-override-approximate',
  message: 'Flat state-tax override bypasses source-typed state calculations.',
  missingFacts: ['modeledStateTax'],
};

function packUnavailable(state: string, year: number): StateTaxWarning {
  return {
    code: 'state-pack-unavailable',
    message: `No published state parameter set is available for ${state} tax year ${year}.`,
    missingFacts: ['stateTaxPack'],
  };
}
