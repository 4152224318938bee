/*
 * Sets the spending solves of a baseline plan and a proposal next to each other. Three amounts are
 * paired by `compareNullableScalars`; the other members are carried over unchanged, once for each
 * plan, under a `baseline` or `proposal` prefix. Nothing is solved here, so both results must be
 * ready before the call.
 */
import type { SpendingSolveResult } from '../decisions/spendingSolver.ts';
import { compareNullableScalars, type NullableScalarComparison } from './figures.ts';

/** The highest spending that each of two plans allows, and how certain that answer is. */
export interface SpendingCapacityComparison {
  readonly maxBaseAnnual: NullableScalarComparison;
  /**
   * Built from `spendingSlackDollars`; the unit is dropped from the name here, but the amounts are
   * still dollars.
   */
  readonly spendingSlack: NullableScalarComparison;
  readonly feasibleBaseAnnual: NullableScalarComparison;
  readonly baselineMaxBaseAnnualRounding: SpendingSolveResult['maxBaseAnnualRounding'];
  readonly proposalMaxBaseAnnualRounding: SpendingSolveResult['maxBaseAnnualRounding'];
  /**
   * Null is passed on as it is, so a reader must tell it apart from false.
   */
  readonly baselineSustainsCurrentBase: boolean | null;
  readonly proposalSustainsCurrentBase: boolean | null;
  /**
   * The amounts above are compared even when one of these flags is false, so look at both before
   * relying on a difference.
   */
  readonly baselineConverged: boolean;
  readonly proposalConverged: boolean;
  readonly baselineSimulationCount: number;
  readonly proposalSimulationCount: number;
  readonly baselineLimitingConstraint: SpendingSolveResult['limitingConstraint'];
  readonly proposalLimitingConstraint: SpendingSolveResult['limitingConstraint'];
  readonly baselineAcaGrossPremiumYears: readonly number[];
  readonly proposalAcaGrossPremiumYears: readonly number[];
  readonly baselineAcaGrossPremiumReasons: SpendingSolveResult['acaGrossPremiumReasons'];
  readonly proposalAcaGrossPremiumReasons: SpendingSolveResult['acaGrossPremiumReasons'];
  readonly baselineAcaGrossPremiumDirection: SpendingSolveResult['acaGrossPremiumDirection'];
  readonly proposalAcaGrossPremiumDirection: SpendingSolveResult['acaGrossPremiumDirection'];
  readonly baselineDiagnostics: readonly string[];
  readonly proposalDiagnostics: readonly string[];
}

/**
 * Leaves out `bestEvaluation`, which the comparison doesn't read. A whole `SpendingSolveResult`
 * still fits this type, so callers needn't strip it first.
 */
export type SpendingCapacity = Omit<SpendingSolveResult, 'bestEvaluation'>;

/**
 * Both parameters have the same type, so the compiler can't notice swapped arguments; the baseline
 * comes first here and in each `compareNullableScalars` call.
 */
export function compareScenarioSpendingCapacityResults(
  baseline: SpendingCapacity,
  proposal: SpendingCapacity,
): SpendingCapacityComparison {
  return {
    maxBaseAnnual: compareNullableScalars(baseline.maxBaseAnnual, proposal.maxBaseAnnual),
    spendingSlack: compareNullableScalars(
      baseline.spendingSlackDollars,
      proposal.spendingSlackDollars,
    ),
    feasibleBaseAnnual: compareNullableScalars(
      baseline.feasibleBaseAnnual,
      proposal.feasibleBaseAnnual,
    ),
    baselineMaxBaseAnnualRounding: baseline.maxBaseAnnualRounding,
    proposalMaxBaseAnnualRounding: proposal.maxBaseAnnualRounding,
    baselineSustainsCurrentBase: baseline.sustainsCurrentBase,
    proposalSustainsCurrentBase: proposal.sustainsCurrentBase,
    baselineConverged: baseline.converged,
    proposalConverged: proposal.converged,
    baselineSimulationCount: baseline.simulationCount,
    proposalSimulationCount: proposal.simulationCount,
    baselineLimitingConstraint: baseline.limitingConstraint,
    proposalLimitingConstraint: proposal.limitingConstraint,
    baselineAcaGrossPremiumYears: baseline.acaGrossPremiumYears,
    proposalAcaGrossPremiumYears: proposal.acaGrossPremiumYears,
    baselineAcaGrossPremiumReasons: baseline.acaGrossPremiumReasons,
    proposalAcaGrossPremiumReasons: proposal.acaGrossPremiumReasons,
    baselineAcaGrossPremiumDirection: baseline.acaGrossPremiumDirection,
    proposalAcaGrossPremiumDirection: proposal.acaGrossPremiumDirection,
    baselineDiagnostics: baseline.diagnostics,
    proposalDiagnostics: proposal.diagnostics,
  };
}
