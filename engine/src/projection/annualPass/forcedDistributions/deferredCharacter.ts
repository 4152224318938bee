import { addAmount } from '../../../foundation/addAmount.ts';
import type { AssumedCharacter } from '../assumedCharacter.ts';
import type { PassCapture } from '../passCapture.ts';
import type { PassState } from '../passState.ts';
import type { DeferredDistribution } from './forcedDebits.ts';
import type { ForcedDistributions } from './forcedDistributions.ts';
import { type GiftRemainders, takeFrom } from './recurringGiftPhase.ts';

/**
 * Says how required and periodic distributions of IRAs are taxed. What was given out of them is no
 * distribution to their owner.
 */
export function commitDeferredForcedDistributions(
  entries: readonly DeferredDistribution[],
  state: PassState,
  forced: ForcedDistributions,
  remainders: GiftRemainders,
  character: AssumedCharacter,
  capture: PassCapture | null,
): void {
  const givenByOwner = new Map(forced.qcdQualifiedFromRmdByOwner);
  for (const entry of entries) {
    const { ownerId, amount, occurrenceKind, sourceAccountId } = entry;
    const isRmd = occurrenceKind === 'ownedIraRmd';
    const lineGross = amount - (isRmd ? takeFrom(givenByOwner, ownerId, amount) : 0);
    if (lineGross <= 0) continue;
    const givenTaxed = isRmd ? takeFrom(remainders.nonQualifiedFromRmd, ownerId, lineGross) : 0;
    const givenShare = givenTaxed / lineGross;

    const pool = state.iraProRata.get(ownerId);
    const split = pool
      ? character.split(pool, lineGross, {
          ...entry,
          ownerPersonId: ownerId,
          calculationScope: 'form8606Line7Distributions',
        })
      : null;
    if (split) state.iraProRata.set(ownerId, split.next);
    else character.noteTaxable(ownerId, lineGross, 'distributions');
    const { taxable, nontaxable } = split ?? { taxable: lineGross, nontaxable: 0 };
    addAmount(forced.stateForcedTaxableByAccount, sourceAccountId, taxable * (1 - givenShare));
    if (isRmd) forced.rmdNontaxable += nontaxable;
    else forced.seppNontaxable += nontaxable;

    if (capture === null) continue;
    if (!isRmd) {
      addAmount(capture.seppNontaxableByAccountId, sourceAccountId, nontaxable);
      continue;
    }
    const kept = nontaxable * (1 - givenShare);
    if (givenShare > 0) {
      addAmount(capture.qcdOrdinaryFromRmdByOwner, ownerId, taxable * givenShare);
      addAmount(capture.qcdBasisFromRmdByOwner, ownerId, nontaxable - kept);
    }
    if (kept > 0) addAmount(capture.rmdNontaxableByOwner, ownerId, kept);
  }
}
