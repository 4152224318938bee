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
  /** The first year of the projection. Today's dollars are those of this year. */
  readonly startYear: number;
  readonly taxCalculator: TaxCalculator;
  /**
   * The last year of the projection. Absent: the last year in which somebody is alive according to
   * the planning ages.
   */
  readonly horizonEndYear?: number;
  /** Absent: every return is the expected one. */
  readonly market?: MarketPath;
  /** Replaces the planning ages of the people that it contains. */
  readonly deathAgeByPersonId?: Readonly<Record<string, number>>;
  readonly rmdFirstYearDeferrals?: readonly RmdFirstYearDeferral[];
  readonly additionalBracketFill?: AdditionalBracketFill;
  /**
   * Whether the strategy's conversions leave out employer plans. Conversions that name their
   * accounts cannot use these either.
   */
  readonly convertsOnlyIras?: boolean;
  /**
   * Whether after-tax money in traditional IRAs is only estimated, which is several times as fast
   * for households that have some. Meant for searches among many plans, and not for figures that
   * are shown.
   */
  readonly estimatesIraBasis?: boolean;
  readonly captureAnnualCashFlow?: boolean;
  readonly annualCounterfactual?: AnnualCounterfactual;
  /** Called with each year's figures for the optimizer, in the order of the years. */
  readonly captureOptimizerInputs?: (probe: OptimizerProbe) => void;
}
