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
 * Runs a year repeatedly until its IRA movements are taxed as the Form 8606 that follows from them
 * requires. The form depends on the balances at the end of the year, which taxes change. If no run
 * agrees with its form, the year keeps its own estimate.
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
    if (replay === null) {
      transaction.rollback();
      break;
    }
    const observedEffects = basisEffectsOf(replay);
    const isRepeated = assumed.some((earlier) => same(earlier, observedEffects));
    if (isRepeated && isNearly(observedEffects, assumedEffects)) {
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
    if (isRepeated) break;
    assumed.push(observedEffects);
  }
  return runYear([]);
}

/**
 * Whether two results are less than a dollar apart. Because of rounding, runs can alternate forever
 * between results that differ by a few cents. The year then keeps one of them.
 */
const isNearly = (observed: readonly BasisEffect[], assumed: readonly BasisEffect[]): boolean =>
  observed.length === assumed.length &&
  observed.every((effect, index) => {
    const before = assumed[index];
    return (
      before?.allocationId === effect.allocationId &&
      Math.abs(before.grossAmount - effect.grossAmount) < NOTICEABLE_CENTS &&
      Math.abs(before.basisReturnAmount - effect.basisReturnAmount) < NOTICEABLE_CENTS
    );
  });

const NOTICEABLE_CENTS = 100;
