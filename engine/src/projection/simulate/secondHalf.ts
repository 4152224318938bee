import type { BasisEffect } from '../../ira/basis/basisEffects.ts';
import { isAggregatedIra } from '../../model/aggregatedIra.ts';
import { AssumedCharacter } from '../annualPass/assumedCharacter.ts';
import { annualAggregateRothConversionPhase } from '../annualPass/conversions/conversionPhase.ts';
import type { BracketFillResult } from '../annualPass/conversions/yearConversions.ts';
import { annualForcedDistributionPhase } from '../annualPass/forcedDistributions/forcedDistributionPhase.ts';
import type { NamedActionRequests } from '../annualPass/namedActions/namedActions.ts';
import { annualRetirementActionSettlementPublication } from '../annualPass/namedActions/settlement.ts';
import { createPassCapture } from '../annualPass/passCapture.ts';
import type { RunState } from '../annualPass/runState.ts';
import { yearTaxBase } from '../annualPass/taxes/yearTaxBase.ts';
import type { AnnualActionTaxUnit } from '../annualPass/taxUnit/taxUnitIdentity.ts';
import type { YearOfRun } from '../annualPass/yearFacts.ts';
import type { OptimizerProbe } from '../optimizerProbe.ts';
import type { YearResult } from '../yearResult.ts';
import { annualYearResultAssembly } from '../yearResultAssembly.ts';
import { annualFundingApplicationAndClosePhase } from './closeYear.ts';
import type { FirstHalf } from './firstHalf.ts';
import type { LinkedGroupPass } from './linkedGroupPass.ts';

export interface PassRequest {
  readonly assumedEffects: readonly BasisEffect[];
  /**
   * The people who file the year's return together. Null if they do not fit the filing status. Also
   * null in years without planned actions, unless `annualCounterfactual` is set.
   */
  readonly taxUnit: AnnualActionTaxUnit | null;
  readonly linkedGroups: LinkedGroupPass;
}

/** The result of a year, with extra results for callers that asked for them. */
export interface AnnualPass {
  readonly yearResult: YearResult;
  readonly optimizerProbe: OptimizerProbe | null;
  readonly additionalBracketFill: BracketFillResult | null;
}

/**
 * Runs the second half of a year's calculation, after the contributions. It can be run again once
 * its changes to `state` are undone.
 */
export function runPostContributionAnnualPass(
  half: FirstHalf,
  state: RunState,
  { assumedEffects, taxUnit, linkedGroups }: PassRequest,
): AnnualPass {
  const { facts, yearSites } = half;
  const { plan, year, primary } = facts;
  const named = namedActionsOf(facts, linkedGroups);
  const capture = yearSites ? createPassCapture() : null;
  const character = new AssumedCharacter(
    plan.id,
    year,
    assumedEffects,
    ownersWithOmittedBasis(state, primary.id),
  );
  const forced = annualForcedDistributionPhase({ half, character, capture, taxUnit, named }, state);
  const taxBase = yearTaxBase(half, state, forced);
  const conversions = annualAggregateRothConversionPhase(
    { half, forced, taxBase, character, capture },
    state,
  );
  const stateRetirementDistributions = [
    ...taxBase.stateRetirementDistributions,
    ...conversions.stateRetirementDistributionFacts,
  ];
  const closing = {
    half,
    forced,
    conversions,
    taxBase: { ...taxBase, stateRetirementDistributions },
    character,
    capture,
  };
  const closed = annualFundingApplicationAndClosePhase(closing, state);
  const settlement =
    named &&
    forced.byName.results &&
    annualRetirementActionSettlementPublication({
      ...closed.evaluation,
      planId: plan.id,
      year,
      taxUnit,
      requests: named,
      results: forced.byName.results,
    });
  return {
    yearResult: annualYearResultAssembly(closing, closed, settlement, state),
    optimizerProbe: closed.optimizerProbe,
    additionalBracketFill: conversions.additionalBracketFill,
  };
}

function namedActionsOf(
  { year, retirementActionsByYear }: YearOfRun,
  { omittedActionIds, ...linkedGroups }: LinkedGroupPass,
): NamedActionRequests | null {
  const ofYear = retirementActionsByYear.get(year) ?? [];
  const actions = ofYear.filter(({ actionId }) => !omittedActionIds.has(actionId));
  return actions.length > 0 ? { actions, ...linkedGroups } : null;
}

/**
 * Owners of IRAs for which the plan does not say how much after-tax money they contain. These IRAs
 * count as containing none.
 */
function ownersWithOmittedBasis({ balances }: RunState, primaryId: string): ReadonlySet<string> {
  return new Set(
    balances
      .map(({ account }) => account)
      .filter(
        (account) =>
          account.type === 'traditional' &&
          isAggregatedIra(account) &&
          account.nondeductibleBasis === undefined,
      )
      .map(({ ownerPersonId }) => ownerPersonId ?? primaryId),
  );
}
