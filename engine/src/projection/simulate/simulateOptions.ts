import type { CounterfactualLiability } from '../../actions/linkedWithdrawals/liabilityRun.ts';
import type { RmdFirstYearDeferral } from '../../ira/required/ownerRmdPlan.ts';
import type { MarketPath } from '../../markets/marketPath.ts';
import type { TaxCalculator } from '../../tax/taxCalculator.ts';
import type { AdditionalBracketFill } from '../bracketFillLever.ts';
import type { OptimizerProbe } from '../optimizerProbe.ts';

/** Asks what each year would owe without some of its planned actions. */
export interface AnnualCounterfactual {
  readonly omitActionIds: readonly string[];
  readonly capture: (year: number, liability: CounterfactualLiability) => void;
}

export interface SimulateOptions {
  /** The plan's amounts are in its dollars. */
  readonly startYear: number;
  readonly taxCalculator: TaxCalculator;
  /** Absent: the last year in which the plan lets somebody live. */
  readonly horizonEndYear?: number;
  /** Absent: every return is the expected one. */
  readonly market?: MarketPath;
  /** In place of the planning age. */
  readonly deathAgeByPersonId?: Readonly<Record<string, number>>;
  readonly rmdFirstYearDeferrals?: readonly RmdFirstYearDeferral[];
  readonly additionalBracketFill?: AdditionalBracketFill;
  /** Whether the household's yearly conversion leaves employer plans alone, as named ones have to. */
  readonly convertsOnlyIras?: boolean;
  /**
   * Whether after-tax money in IRAs is only estimated, which is several times as quick. Enough to tell
   * which of many plans is better, but not what one comes to.
   */
  readonly estimatesIraBasis?: boolean;
  readonly captureAnnualCashFlow?: boolean;
  readonly annualCounterfactual?: AnnualCounterfactual;
  /** Is handed what an optimizer needs of each year, in their order. */
  readonly captureOptimizerInputs?: (probe: OptimizerProbe) => void;
}
