import type { BasisEffect } from '../../ira/basis/basisEffects.ts';
import type { RunState } from '../annualPass/runState.ts';
import { annualTaxUnitIdentityPhase } from '../annualPass/taxUnit/taxUnitIdentity.ts';
import type { FirstHalf } from './firstHalf.ts';
import { type LinkedGroupPass, NO_LINKED_GROUPS } from './linkedGroupPass.ts';
import {
  annualConversionLinkedWithdrawalFunding,
  runCounterfactualAnnualLiability,
} from './linkedWithdrawalRelease.ts';
import { type AnnualPass, runPostContributionAnnualPass } from './secondHalf.ts';
import { settleIraBasis } from './settleIraBasis.ts';

/**
 * Runs the second half of a year's calculation. It runs several times if the year's taxes depend on
 * the result: for the Form 8606, and for withdrawals that pay a conversion's tax.
 */
export function settleYear(half: FirstHalf, state: RunState): AnnualPass {
  const { facts } = half;
  const { annualCounterfactual } = facts;
  const hasActions = facts.retirementActionsByYear.has(facts.year);
  const taxUnit =
    hasActions || annualCounterfactual
      ? annualTaxUnitIdentityPhase({ ...facts, household: facts.plan.household })
      : null;
  const passOf =
    (assumedEffects: readonly BasisEffect[]) =>
    (linkedGroups: LinkedGroupPass): AnnualPass =>
      runPostContributionAnnualPass(half, state, { assumedEffects, taxUnit, linkedGroups });
  if (taxUnit && annualCounterfactual) {
    const { omitActionIds, capture } = annualCounterfactual;
    const { plan, year } = facts;
    capture(
      year,
      runCounterfactualAnnualLiability(state, plan.id, year, taxUnit, omitActionIds, passOf([])),
    );
  }
  const runYear = (assumedEffects: readonly BasisEffect[]) => {
    const runPass = passOf(assumedEffects);
    return runPass(
      hasActions
        ? annualConversionLinkedWithdrawalFunding(state, facts, taxUnit, runPass)
        : NO_LINKED_GROUPS,
    );
  };
  return state.iraBasisByOwner.size > 0 && !facts.estimatesIraBasis
    ? settleIraBasis(state, facts, runYear)
    : runYear([]);
}
