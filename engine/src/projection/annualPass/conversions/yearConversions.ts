import type { RetirementDistributionFact } from '../../../tax/retirementDistributionFacts.ts';

import type { FillTarget } from './conversionSizing.ts';
import type { BracketFillYear } from './conversionTarget.ts';

/** What a year converted into Roth accounts, in its own dollars. */
export interface YearConversions {
  /**
   * What the plan's strategy or `SimulateOptions.additionalBracketFill` converted. Planned
   * conversions, which name their accounts, are not included.
   */
  readonly rothConversion: number;
  /** Includes planned conversions. */
  readonly totalRothConversion: number;
  readonly totalRothConversionTaxable: number;
  /**
   * The balances and the amount from which `rothConversion` was allocated. Absent if nothing was
   * asked for, but published even if the conversion was refused.
   */
  readonly allocation?: {
    readonly balances: Readonly<Record<string, number>>;
    readonly desired: number;
  };
  readonly stateRetirementDistributionFacts: readonly RetirementDistributionFact[];
  readonly fillTarget: FillTarget | null;
  readonly additionalBracketFill: BracketFillResult | null;
}

/**
 * What `SimulateOptions.additionalBracketFill` did in a year, and why less was converted than it
 * asked for.
 */
export interface BracketFillResult extends BracketFillYear {
  readonly ledgerNotes: readonly string[];
}
