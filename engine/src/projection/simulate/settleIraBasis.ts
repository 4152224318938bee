import { same } from '../../foundation/plainData.ts';
import {
  basisEffectsOf,
  replayOwnedIraYear,
  settledIraReplay,
} from '../../ira/basis/annualReplay.ts';
import type { BasisEffect } from '../../ira/basis/basisEffects.ts';
import { ledgerCentsToPlanDollars, planDollarsToLedgerCents } from '../../model/exactCents.ts';
import { beginSimulatorAnnualPassTransaction } from '../annualPass/annualPassTransaction.ts';
import type { RunState } from '../annualPass/runState.ts';
import type { YearOfRun } from '../annualPass/yearFacts.ts';
import { MAX_ANNUAL_PASS_ATTEMPTS } from '../constants.ts';
import { probeAfterSettlement } from '../optimizerProbePublication.ts';
import type { AnnualPass } from './secondHalf.ts';

/**
 * Runs a year until its IRA movements are taxed just as the Form 8606 that follows from them says: the
 * form looks at the year's end, which taxes move. A year that finds no such answer keeps its own.
 */
export function settleIraBasis(
  state: RunState,
  facts: YearOfRun,
  runYear: (assumedEffects: readonly BasisEffect[]) => AnnualPass,
): AnnualPass {
  const openingBasis = new Map(
    Array.from(state.iraBasisByOwner, ([id, basis]) => [id, planDollarsToLedgerCents(basis)]),
  );
  const assumed: (readonly BasisEffect[])[] = [[]];
  for (let attempt = 0; attempt < MAX_ANNUAL_PASS_ATTEMPTS; attempt += 1) {
    const assumedEffects = assumed[attempt] ?? [];
    const transaction = beginSimulatorAnnualPassTransaction(state);
    const pass = runYear(assumedEffects);
    const replay = replayOwnedIraYear(pass.yearResult, openingBasis, facts.primary.id);
    const observedEffects = replay && basisEffectsOf(replay);
    if (replay && same(observedEffects, assumedEffects)) {
      transaction.commit();
      for (const { ownerPersonId, nextYearOpeningBasisAmount: basis } of replay.ownerReplays) {
        if (basis > 0) state.iraBasisByOwner.set(ownerPersonId, ledgerCentsToPlanDollars(basis));
        else state.iraBasisByOwner.delete(ownerPersonId);
      }
      const { yearResult, optimizerProbe } = pass;
      return {
        ...pass,
        yearResult: {
          ...yearResult,
          ownedNonRothIraAnnualReplay: settledIraReplay(facts.plan.id, replay),
        },
        optimizerProbe:
          optimizerProbe && probeAfterSettlement(optimizerProbe, facts, replay, yearResult),
      };
    }
    transaction.rollback();
    if (observedEffects === null) break;
    if (assumed.some((earlier) => same(earlier, observedEffects))) break;
    assumed.push(observedEffects);
  }
  return runYear([]);
}
