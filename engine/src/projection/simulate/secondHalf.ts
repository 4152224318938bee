import { isAggregatedIra } from '../../ira/aggregatedIra.ts';
import type { BasisEffect } from '../../ira/basis/basisEffects.ts';
import { AssumedCharacter } from '../annualPass/assumedCharacter.ts';
import { annualAggregateRothConversionPhase } from '../annualPass/conversions/conversionPhase.ts';
import { annualForcedDistributionPhase } from '../annualPass/forcedDistributions/forcedDistributionPhase.ts';
import { createPassCapture } from '../annualPass/passCapture.ts';
import type { RunState } from '../annualPass/runState.ts';
import { yearTaxBase } from '../annualPass/taxes/yearTaxBase.ts';
import type { YearResult } from '../yearResult.ts';
import { annualYearResultAssembly } from '../yearResultAssembly.ts';
import { annualFundingApplicationAndClosePhase } from './closeYear.ts';
import type { FirstHalf } from './firstHalf.ts';

export interface PassRequest {
  readonly assumedEffects: readonly BasisEffect[];
}

export interface PassResult {
  readonly yearResult: YearResult;
}

/** Runs a year from its contributions to its end. It may be run again, once what it changed is undone. */
export function runPostContributionAnnualPass(
  half: FirstHalf,
  state: RunState,
  { assumedEffects }: PassRequest,
): PassResult {
  const { facts, income, yearSites } = half;
  const { plan, year, primary } = facts;
  const capture = yearSites ? createPassCapture() : null;
  const character = new AssumedCharacter(
    plan.id,
    year,
    assumedEffects,
    ownersWithOmittedBasis(state, primary.id),
  );
  const forced = annualForcedDistributionPhase(
    {
      year: facts,
      annuityContractDistributions: income.annuityContractDistributions,
      character,
      capture,
      hasNamedQcdRequest: false,
    },
    state,
  );
  const taxBase = yearTaxBase(half, state, forced);
  const conversions = annualAggregateRothConversionPhase(
    { half, forced, taxBase, character, capture, namedConversionCount: 0 },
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
  return { yearResult: annualYearResultAssembly(closing, closed, state) };
}

/** Whose IRAs count as never taxed before, because the plan does not say. */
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
