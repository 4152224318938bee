import { addAmount } from '../../../foundation/addAmount.ts';
import type { AssumedCharacter } from '../assumedCharacter.ts';
import type { PassCapture } from '../passCapture.ts';
import type { PassState } from '../passState.ts';
import type { DeferredDistribution, StateDistribution } from './forcedDebits.ts';
import { type GiftRemainders, type RecurringGifts, takeFrom } from './recurringGiftPhase.ts';

/** The after-tax money in required and periodic distributions. */
export interface UntaxedDistributions {
  readonly ofRmds: number;
  readonly ofSepps: number;
  /**
   * The after-tax money in gifts out of required distributions, by owner. It is a part of `ofRmds`.
   */
  readonly ofGiftsByOwner: ReadonlyMap<string, number>;
  readonly forStates: readonly StateDistribution[];
}

/**
 * Determines how required and periodic distributions of IRAs are taxed. Qualified gifts out of them
 * do not count as distributions to the owner.
 */
export function commitDeferredForcedDistributions(
  entries: readonly DeferredDistribution[],
  state: PassState,
  { qcdQualifiedFromRmdByOwner }: RecurringGifts,
  remainders: GiftRemainders,
  character: AssumedCharacter,
  capture: PassCapture | null,
): UntaxedDistributions {
  let ofRmds = 0;
  let ofSepps = 0;
  const ofGiftsByOwner = new Map<string, number>();
  const forStates: StateDistribution[] = [];
  const givenByOwner = new Map(qcdQualifiedFromRmdByOwner);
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
    forStates.push({ accountId: sourceAccountId, taxable: taxable * (1 - givenShare) });
    if (isRmd) ofRmds += nontaxable;
    else ofSepps += nontaxable;
    const kept = nontaxable * (1 - givenShare);
    if (givenShare > 0) addAmount(ofGiftsByOwner, ownerId, nontaxable - kept);

    if (capture === null) continue;
    if (!isRmd) {
      addAmount(capture.seppNontaxableByAccountId, sourceAccountId, nontaxable);
      continue;
    }
    if (givenShare > 0) {
      addAmount(capture.qcdOrdinaryFromRmdByOwner, ownerId, taxable * givenShare);
    }
    if (kept > 0) addAmount(capture.rmdNontaxableByOwner, ownerId, kept);
  }
  return { ofRmds, ofSepps, ofGiftsByOwner, forStates };
}
